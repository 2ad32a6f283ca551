#include "calls/call_life.h"

#include <utility>

#include "absent/conference.h"
#include "absent/linkage.h"
#include "calls/call_info.h"
#include "calls/call_table.h"
#include "calls/conference/call_conference_data.h"
#include "calls/conference/conference_control_mode.h"
#include "calls/conference/endpoint_call_state.h"
#include "calls/conference/local_conference.h"
#include "calls/ending/end_call.h"
#include "calls/far_end.h"
#include "calls/feature_codes/ipt_call_reactions.h"
#include "calls/feature_codes/service_codes.h"
#include "calls/media/agreed_channels.h"
#include "calls/media/session.h"
#include "calls/stage_rows.h"
#include "calls/steps/refusals.h"
#include "calls/steps/services.h"
#include "calls/transfer/replace.h"
#include "common/account_of_call.h"
#include "common/during_run.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/accounts.h"
#include "events/call_media.h"
#include "events/calls.h"
#include "events/conference_control.h"
#include "platform/signalling/signalling_records.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

DuringRun<bool> relogin_wanted;

bool is_hidden(uint32_t call_id) { return CallServiceGetConfCtrlFlag() && CallServiceIsAccessConfCall(call_id); }

uint32_t take_over(CALL_S_BASIC_CALL& call, uint32_t replaced_call) {
    const uint32_t result = for_call<services::accept_replacing_call>(replaced_call, call.ulCallID);
    if (result) {
        LOG_ERROR("Start Rrplace call fail, error = 0x%x!", result);
        CallBasicEndCall(call);
    }
    return result;
}

void use_chosen_devices(const CALL_S_BASIC_CALL& call) {
    uint32_t microphone = 0, speaker = 0;
    CallConfigGetAudioInputIndex(0, &microphone);
    CallConfigGetAudioOutputIndex(0, &speaker);
    media::AudioCaps devices;
    devices.session = call.ulMediassd;
    devices.input_device = microphone;
    devices.output_device = speaker;
    if (const uint32_t result = MEDIA_SetAudioCaps(&devices)) LOG_ERROR("MEDIA_SetAudioCaps error 0x%x", result);
}

uint32_t tell_connected(CALL_S_BASIC_CALL& call) {
    const uint32_t call_id = call.ulCallID;
    CALL_S_CALL_INFO info = info_of(call);
    if (is_hidden(call_id)) {
        CallServiceClearAccessConfCallID();
        tell_conference_control_connected(*find_call(call_id),
                                          info.stCallStateInfo.enCallType == CALL_E_CALL_TYPE_VIDEO);
    } else {
        tell(events::call_connected, call_id, info);
    }
    WaitingViewRefresh& refresh = call.service.view_refresh;
    if (refresh.pending) {
        refresh.pending = false;
        tell(events::refresh_view, call_id, {call_id, refresh.media_type, refresh.view});
    }
    if (const uint32_t conference = CallConfOfP2PCall(call_id)) CallConfP2PConnected(conference);
    use_chosen_devices(call);
    return 0;
}

void tell_ended(uint32_t call_id, const CALL_S_CALL_INFO& info) {
    if (const uint32_t conference = CallConfOfP2PCall(call_id)) CallConfP2PHangup(conference);
    if (CallServiceGetConfCtrlFlag() && CallServiceIsTransToConfCall(call_id)) {
        CallServiceClearTransToConfCallID();
    } else if (is_hidden(call_id)) {
        CallServiceClearAccessConfCallID();
        conference_control::tell(conference_control::Notice::ended, call_id);
    } else {
        tell(events::call_ended, call_id, info);
    }
}

}  // namespace

uint32_t CallServiceOnOutgoingCall(CALL_S_BASIC_CALL& call) {
    const uint32_t call_id = call.ulCallID;
    CALL_S_CALL_INFO info = info_of(call);
    find_call(call_id)->client_is_unaware = false;
    const uint32_t result = is_hidden(call_id) ? 0 : tell(events::call_outgoing, call_id, info);
    if (result) LOG_ERROR("Notiyf OutGoing Error = 0x%x!(CallID=0x%x)", result, call_id);
    CallServiceDispatchCallEvt(CALL_E_EVT_CALL_OUTGOING, call_id);
    return result;
}

uint32_t CallServiceCheckIncomingCall(CALL_S_BASIC_CALL& call, const PA_S_CONNECTION_INFO* caller) {
    if (!caller) return CALL_E_ERR_PARAM_ERROR;
    if (CallConfIsIncomingConf(call.ulCallID, caller)) {
        if (CallServiceGetConfCtrlFlag() || call.service.server_conference != 0) return 0;
    }
    if (CallConfigIsPCJoint() && CallLinkageGetPendingLinkCall(caller->ulAccountID)) return 0;
    return CallBaiscIncommingCallCommonOperation(caller, call) ? 1 : 0;
}

uint32_t CallServiceOnIncommingCall(CALL_S_BASIC_CALL& call, const PA_S_CONNECTION_INFO* caller) {
    const uint32_t call_id = call.ulCallID;
    if (!caller) return CALL_E_ERR_PARAM_ERROR;
    CALL_S_CALL_INFO info = info_of(call);
    if (const uint32_t refused = refuse_number(call.account, call.enProtocol, call.stCallRecord.number.c_str()))
        return refused;
    uint32_t& call_type = info.stCallStateInfo.enCallType;
    if (const uint32_t refused = refuse_without_room(call.account, &call_type)) return refused;
    call.enCallType = static_cast<CALL_E_CALL_TYPE>(call_type);
    const bool replaces = call.bIsReplace;
    if (CallConfigIsPCJoint() && CallLinkageOnIncomingCall(call_id, caller, &info) == 0) return 0;

    if (const uint32_t result = tell(events::call_incoming, call_id, info)) {
        LOG_ERROR("Notify Incomming Call(id=%u) Error!", call_id);
        return result;
    }
    if (replaces) return take_over(call, caller->ulReplacedCallId);
    CallServiceDispatchCallEvt(CALL_E_EVT_CALL_INCOMING, call_id);
    return 0;
}

uint32_t CallServiceOnRingbackCall(CALL_S_BASIC_CALL& call, uint32_t parameter, const char* preset_message) {
    CALL_S_CALL_INFO info = info_of(call);
    copy_text(info.stCallStateInfo.acPresetMsg, text_or_empty(preset_message));
    tell(events::call_ringback, call.ulCallID, 1, parameter, info);
    CallServiceDispatchCallEvt(CALL_E_EVT_CALL_RINGBACK, call.ulCallID);
    return 0;
}

uint32_t CallServiceOnConnectedCall(CALL_S_BASIC_CALL& call) {
    const uint32_t call_id = call.ulCallID;
    if (const Feature* feature = find_feature(call.enServiceCallType)) {
        ipt_service_accepted(call_id, *feature);
        return 0;
    }
    if (!CallBasicIsServerConfCall(call))
        if (const uint32_t result = tell_connected(call)) return result;
    if (const CALL_S_BASIC_CALL* connected = find_call(call_id)) tell_media_address(*connected);
    CallServiceDispatchCallEvt(CALL_E_EVT_CALL_CONNECTED, call_id);
    if (find_call(call_id) && CallBasicCallIsInLConf(call)) CallBasicJoinLocalConf(call);
    return 0;
}

uint32_t CallServiceOnEndCall(CALL_S_BASIC_CALL& call, const PA_S_CALL_END_INFO* end) {
    const uint32_t call_id = call.ulCallID;
    if (!end) return CALL_E_ERR_PARAM_ERROR;
    const PA_S_CALL_END_INFO reason = *end;
    CallBasicOnCloseChannel(call);
    if (const Feature* feature = find_feature(call.enServiceCallType)) {
        if (reason.ulReasonCode != 0) ipt_service_refused(call_id, *feature);
        return 0;
    }

    // Nobody hears of an end without a beginning.
    if (call.client_is_unaware) CallServiceOnOutgoingCall(call);
    CALL_S_CALL_INFO info = info_of(call);
    info.stCallStateInfo.ulReasonCode = reason.ulReasonCode;
    info.stCallStateInfo.ulNonStdReason = reason.ulNonStdReason;
    info.stCallStateInfo.ulCause = end_cause_of(reason.ulDetailCode);
    if (!CallBasicIsServerConfCall(call)) tell_ended(call_id, info);
    CallLinkageDestroyLinkCall(call_id);
    CallServiceDispatchCallEvt(CALL_E_EVT_CALL_ENDED, call_id);
    return 0;
}

uint32_t CallServiceOnDestroyCall(CALL_S_BASIC_CALL& call) {
    const uint32_t call_id = call.ulCallID;
    CALL_S_CALL_INFO info = info_of(call);
    if (!find_feature(find_call(call_id)->enServiceCallType)) tell(events::call_destroyed, call_id, info);
    CallServiceDispatchCallEvt(CALL_E_EVT_CALL_DESTROY, call_id);
    if (*relogin_wanted && CallBasicIsNoOtherCall(call_id)) {
        *relogin_wanted = false;
        LOG_INFO("message(relogin),notify ui to Authorize All!");
        tell(events::relogin_request);
    }
    return 0;
}

void CallServiceRequestReloginAfterCalls() { *relogin_wanted = true; }

bool take_relogin_request() { return std::exchange(*relogin_wanted, false); }

namespace {

using namespace stage_rows;

bool conversations(const CALL_S_BASIC_CALL& call) { return call.is_conversation(); }

uint32_t tell_account(CALL_S_BASIC_CALL& call, const PA_S_CALL_END_INFO* end) {
    call_has_ended(call.account, end ? end->ulReasonCode : 0);
    return 0;
}

const TakesPart in_stages{
    {CallStage::started, conversations, in_stage<CallServiceOnOutgoingCall>, nothing, next},
    {CallStage::connected, always, in_stage<CallServiceOnConnectedCall>, nothing, next},
    {CallStage::connected, always, in_stage<CallServiceHandleTerminalStateOnConnectedCall>, nothing, next},
    {CallStage::ended, always, in_stage<CallServiceOnEndCall>, nothing, undo_on_error},
    {CallStage::ended, always, in_stage<CallServiceHandleTerminalStateOnEndCall>, nothing, next},
    {CallStage::ended, always, in_stage<tell_account>, nothing, next},
    {CallStage::destroyed, always, in_stage<CallServiceOnDestroyCall>, nothing, next},
};

}  // namespace

}  // namespace zan
