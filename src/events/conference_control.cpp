#include "events/conference_control.h"

#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/regions.h"
#include "events/call_facts.h"
#include "events/client_names.h"
#include "messages/message_data.h"
#include "messages/message_sending.h"
#include "platform/signalling/signalling_records.h"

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

uint32_t CALL_NotifyConfCtrlTransResult(uint32_t call_id, uint32_t result) {
    return notify(transfer_result, call_id, result);
}

uint32_t CALL_NotifyConfCtrlHoldResult(uint32_t call_id, uint32_t result) {
    return notify(hold_result, call_id, result);
}

uint32_t CALL_NotifyConfCtrlUnholdResult(uint32_t call_id, uint32_t result) {
    return notify(unhold_result, call_id, result);
}

}  // namespace zan
