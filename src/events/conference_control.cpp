#include "events/conference_control.h"

#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/regions.h"
#include "events/call_facts.h"
#include "events/client_names.h"
#include "messages/message_data.h"
#include "messages/message_sending.h"
#include "platform/sip/sip_event_records.h"

namespace zan {

namespace {

enum StackMessage : uint32_t {
    data_received = 10001,
    ftp_info = 10003,
    h245_command = 10005,
    h245_indication = 10006,
    control_request = 10007,
    control_response = 10008,
    conference_notice = 10501
};

enum Part : uint32_t { stack_part = 1, notice_part = 2 };

enum Notice : uint32_t {
    incoming = 1,
    connected,
    be_ended,
    conference_info,
    be_transferred,
    transfer_result,
    data_conference_added,
    hold_result,
    unhold_result,
    participant_added,
    participant_removed,
    access_result
};

uint32_t post(uint32_t id, Parameters parameters, MessageData data, Part part) {
    if (data.refusal() != 0) {
        LOG_ERROR("Invalid param!");
        return data.refusal();
    }
    return CALLMPROC_MSG_AsynSend(CallMessage(id, parameters, data.bytes()), {client_name()},
                                  {conference_control_module, part});
}

uint32_t notify(Notice notice, uint32_t call_id, uint32_t p3 = 0, MessageData data = {}) {
    return post(conference_notice, {notice, call_id, p3}, data, notice_part);
}

// The labels in use stand first; `places` is the length of the list they come from.
SvcLabels svc_labels(const CallFacts& call) {
    SvcLabels svc{};
    if (!call.is_svc) return svc;
    svc.places = static_cast<uint32_t>(call.svc_labels.size());
    for (const uint32_t label : call.svc_labels)
        if (label != CALL_D_INVALID_ID) svc.labels[svc.count++] = label;
    return svc;
}

}  // namespace

uint32_t CALL_NotifyConfCtrlDataRecving(uint32_t call_id, const void* data, uint32_t length) {
    return post(data_received, {call_id}, bytes_at(data, length), stack_part);
}

uint32_t CALL_NotifyConfCtrlGetFtpInfo(const void* data, uint32_t length) {
    return post(ftp_info, {}, bytes_at(data, length), stack_part);
}

uint32_t CALL_NotifyConfCtrlNsH245Command(const void* data, uint32_t length) {
    return post(h245_command, {}, bytes_at(data, length), stack_part);
}

uint32_t CALL_NotifyConfCtrlH245Indication(uint32_t p1, uint32_t p2, uint32_t p3) {
    return post(h245_indication, {p1, p2, p3}, {}, stack_part);
}

uint32_t CALL_NotifyConfCtrlRequest(uint32_t p1, uint32_t p2, uint32_t p3) {
    return post(control_request, {p1, p2, p3}, {}, stack_part);
}

uint32_t CALL_NotifyConfCtrlResponse(uint32_t p1, uint32_t p2, uint32_t p3) {
    CallMessage answer;
    const uint32_t sent =
        CALLMPROC_MSG_SynSend(CallMessage(control_response, {p1, p2, p3}), {client_name()},
                              {conference_control_module, stack_part}, std::chrono::seconds(3), answer);
    return sent != 0 ? sent : answer.result();
}

uint32_t CALL_NotifyConfCtrlIncomming(const CALL_S_SERVERCONF_INCOMING_CALL* call) {
    if (!call) return notify(incoming, 0, 0, call);
    ConferenceOfCall conference{};
    conference.type = call->ulConfType;
    copy_text(conference.number, text_of(call->acRemoteNum));
    copy_text(conference.name, text_of(call->acRemoteName));
    copy_text(conference.group_uri, text_of(call->acGroupUri));
    copy_text(conference.index, text_of(call->acConfIndex));
    conference.account = call->ulSipAccountID;
    conference.is_shared_line = call->bIsShareLine;
    conference.line = call->ulSCALineID;
    conference.is_video = call->enCallType == CALL_E_CALL_TYPE_VIDEO;
    return notify(incoming, call->ulCallID, 0, conference);
}

uint32_t CALL_NotifyConfCtrlConnected(uint32_t call_id, uint32_t is_video) {
    const CallFacts call = facts_of_call(call_id);
    if (!call.exists) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    return notify(connected, call_id, 0, ConnectedCall{is_video, call.has_data_conference, svc_labels(call)});
}

uint32_t CALL_NotifyConfCtrlBeEnd(uint32_t call_id) { return notify(be_ended, call_id); }

uint32_t CALL_NotifyConfCtrlConfInfo(uint32_t call_id, const PA_S_STAVO_CONF_INFO* info) {
    const CallFacts call = facts_of_call(call_id);
    if (!call.exists) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    if (!info) return notify(conference_info, call_id, 0, info);
    ConferenceOfCall conference{};
    conference.type = 1u | (call.is_video ? 2u : 0u) | (info->bHasData ? 4u : 0u);
    if (const SipAccountSettings* account = CallConfigGetSipAccountCfg(0))
        copy_text(conference.number, text_of(account->account.auth.number));
    copy_text(conference.index, text_of(info->acDataConfID));
    copy_text(conference.pass_code, text_of(info->acPassCode));
    copy_text(conference.third_text, text_of(info->aacText[0]));
    copy_text(conference.fourth_text, text_of(info->aacText[1]));
    copy_text(conference.text, text_of(info->aacText[2]));
    copy_text(conference.last_text, text_of(info->aacText[3]));
    conference.svc = svc_labels(call);
    return notify(info->bIsAdded ? data_conference_added : conference_info, call_id, 0, conference);
}

uint32_t CALL_NotifyConfCtrlBeTransferToConf(uint32_t call_id, const char* conference_index, const char* group_uri,
                                             uint32_t value) {
    if (!conference_index || !group_uri) return notify(be_transferred, call_id, 0, static_cast<const char*>(nullptr));
    ConferenceOfCall conference{};
    conference.type = value;
    copy_text(conference.group_uri, group_uri);
    copy_text(conference.index, conference_index);
    return notify(be_transferred, call_id, 0, conference);
}

uint32_t CALL_NotifyConfCtrlTransResult(uint32_t call_id, uint32_t result) {
    return notify(transfer_result, call_id, result);
}

uint32_t CALL_NotifyConfCtrlHoldResult(uint32_t call_id, uint32_t result) {
    return notify(hold_result, call_id, result);
}

uint32_t CALL_NotifyConfCtrlUnholdResult(uint32_t call_id, uint32_t result) {
    return notify(unhold_result, call_id, result);
}

uint32_t CALL_NotifyAddVideoParticipant(uint32_t call_id, const CALL_S_CONF_MEMBER* member) {
    if (!member) return notify(participant_added, call_id, 0, {member, 1});
    // invited, in the conference, left; anything else
    constexpr uint32_t states[] = {2, 8, 8, 0, 3};
    constexpr uint32_t other_state = 8, person = 2;
    const auto state = static_cast<uint32_t>(member->enState);
    VideoParticipant participant{};
    copy_text(participant.number, text_of(member->acNum));
    copy_text(participant.full_number, text_of(member->acNum));
    participant.is_chairman = member->enRole == 1;
    participant.state = state < std::size(states) ? states[state] : other_state;
    participant.kind = person;
    return notify(participant_added, call_id, 0, participant);
}

uint32_t CALL_NotifyRemoveVideoParticipant(uint32_t call_id, const char* number) {
    return notify(participant_removed, call_id, 0, {number, 1});
}

uint32_t CALL_NotifyConfCtrlAccessConfResult(uint32_t call_id, uint32_t result, uint32_t p3) {
    return notify(access_result, call_id, p3, &result);
}

}  // namespace zan
