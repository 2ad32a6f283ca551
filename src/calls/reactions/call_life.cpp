/*
 * Turns the stages of a call's life, from its start through ringback and connection to its end and
 * destruction, into notices for the client and events for the other services. A handler typically
 * fetches the call's info, tells the client, and then dispatches the matching event. Calls that
 * carry a feature, belong to conference control or run in a server conference branch off, and the
 * client doesn't hear of them in the usual way. The only state kept here is the wish for a new
 * login, which waits for the last call to be destroyed.
 */
#include "calls/reactions/call_life.h"

#include "accounts/accounts.h"
#include "calls/basic/call_info.h"
#include "calls/basic/call_table.h"
#include "calls/basic/end_call.h"
#include "calls/basic/far_end.h"
#include "calls/call_media.h"
#include "calls/engine/refusals.h"
#include "calls/engine/services.h"
#include "calls/local_conference/local_conference.h"
#include "calls/reactions/conference_control_mode.h"
#include "calls/reactions/ipt_call_reactions.h"
#include "calls/server_conference/call_conference_data.h"
#include "calls/services/replace.h"
#include "calls/services/service_codes.h"
#include "common/log.h"
#include "common/text.h"
#include "conference/conference.h"
#include "config/config_readers.h"
#include "events/conference_control.h"
#include "events/events.h"
#include "linkage/linkage.h"
#include "platform/signalling/signalling_records.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

// Looked at only when a call is destroyed, so a wish made while there are no calls waits until the
// next one has come and gone.
bool relogin_wanted = false;

bool is_hidden(uint32_t call_id) { return CallServiceGetConfCtrlFlag() && CallServiceIsAccessConfCall(call_id); }

// If the replacement fails, the new call is ended here, and the error goes back to the caller.
uint32_t take_over(uint32_t call_id, uint32_t replaced_call) {
    const uint32_t result = services::accept_replacing_call(replaced_call, call_id);
    if (result) {
        LOG_ERROR("Start Rrplace call fail, error = 0x%x!", result);
        CallBasicEndCall(call_id);
    }
    return result;
}

// Both indexes stay 0 if the configuration sets nothing. A failure is only logged: the call counts
// as connected all the same.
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

uint32_t tell_connected(uint32_t call_id) {
    CALL_S_CALL_INFO info{};
    if (const uint32_t result = CallBasicGetCallInfo(call_id, &info)) return result;
    if (is_hidden(call_id)) {
        CallServiceClearAccessConfCallID();
        CALL_NotifyConfCtrlConnected(call_id, info.stCallStateInfo.enCallType == CALL_E_CALL_TYPE_VIDEO);
    } else {
        CALL_NotifyCallStateChange(call_id, CALL_E_EVT_CALL_CONNECTED, &info);
    }
    // Looked up after the client has been told, and checked, so no pointer is carried across the
    // notice.
    CALL_S_BASIC_CALL* call = find_call(call_id);
    if (!call) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    WaitingViewRefresh& refresh = call->service.view_refresh;
    // A change of view that came too early has waited for the client to learn of the connection.
    // The mark is cleared before it is passed on, so it is told once.
    if (refresh.pending) {
        refresh.pending = false;
        CALL_NotifyRereshView(call_id, refresh.media_type, refresh.view);
    }
    if (const uint32_t conference = CallConfOfP2PCall(call_id)) CallConfP2PConnected(conference);
    use_chosen_devices(*call);
    return 0;
}

// The conference hears of the end first, whatever the client is told. Then there are three ways: a
// call being turned into a conference ends without a notice, a hidden one is reported as the end
// of conference control, and any other gets the usual change of state.
void tell_ended(uint32_t call_id, const CALL_S_CALL_INFO& info) {
    if (const uint32_t conference = CallConfOfP2PCall(call_id)) CallConfP2PHangup(conference);
    if (CallServiceGetConfCtrlFlag() && CallServiceIsTransToConfCall(call_id)) {
        CallServiceClearTransToConfCallID();
    } else if (is_hidden(call_id)) {
        CallServiceClearAccessConfCallID();
        CALL_NotifyConfCtrlBeEnd(call_id);
    } else {
        CALL_NotifyCallStateChange(call_id, CALL_E_EVT_CALL_ENDED, &info);
    }
}

}  // namespace

uint32_t CallServiceOnOutgoingCall(uint32_t call_id) {
    CALL_S_CALL_INFO info{};
    if (const uint32_t result = CallBasicGetCallInfo(call_id, &info)) return result;
    // Cleared before the client is told, so that CallServiceOnEndCall doesn't announce the call a
    // second time. The pointer isn't checked: the info fetched just above shows that the call
    // exists.
    find_call(call_id)->client_is_unaware = false;
    const uint32_t result = is_hidden(call_id) ? 0 : CALL_NotifyOutgoingCall(call_id, &info);
    // A failed notice doesn't keep the event from the other services, but it is what the caller
    // gets back.
    if (result) LOG_ERROR("Notiyf OutGoing Error = 0x%x!(CallID=0x%x)", result, call_id);
    CallServiceDispatchCallEvt(CALL_E_EVT_CALL_OUTGOING, call_id);
    return result;
}

// A result of 0 lets the call go on. Conference calls that are expected, and calls that belong to
// a pending linkage, get it without the common check; any failure of that check becomes 1.
uint32_t CallServiceCheckIncomingCall(uint32_t call_id, const PA_S_CONNECTION_INFO* caller) {
    if (!caller) return CALL_E_ERR_PARAM_ERROR;
    if (CallConfIsIncomingConf(call_id, caller)) {
        const CALL_S_BASIC_CALL* call = find_call(call_id);
        if (CallServiceGetConfCtrlFlag() || (call && call->service.server_conference != 0)) return 0;
    }
    if (CallConfigIsPCJoint() && CallLinkageGetPendingLinkCall(caller->ulAccountID)) return 0;
    return CallBaiscIncommingCallCommonOperation(caller, call_id) ? 1 : 0;
}

uint32_t CallServiceOnIncommingCall(uint32_t call_id, const PA_S_CONNECTION_INFO* caller) {
    if (!caller) return CALL_E_ERR_PARAM_ERROR;
    CALL_S_CALL_INFO info{};
    if (const uint32_t result = CallBasicGetCallInfo(call_id, &info)) return result;
    CALL_S_BASIC_CALL* call = find_call(call_id);
    if (const uint32_t refused = refuse_number(call->account, call->enProtocol, call->stCallRecord.number.c_str()))
        return refused;
    // A reference into info: if refuse_without_room changes the type, the client sees the new one,
    // and the line after it copies it to the call.
    uint32_t& call_type = info.stCallStateInfo.enCallType;
    if (const uint32_t refused = refuse_without_room(call->account, &call_type)) return refused;
    call->enCallType = static_cast<CALL_E_CALL_TYPE>(call_type);
    // Read now, because the call isn't looked at again after the linkage and the client have been
    // told.
    const bool replaces = call->bIsReplace;
    // With 0 the linkage has taken the call over, so neither the client nor the other services
    // hear of it here.
    if (CallConfigIsPCJoint() && CallLinkageOnIncomingCall(call_id, caller, &info) == 0) return 0;

    if (const uint32_t result = CALL_NotifyIncommingCall(call_id, &info)) {
        LOG_ERROR("Notify Incomming Call(id=%u) Error!", call_id);
        return result;
    }
    // A replacing call is accepted at once and dispatches no incoming event. The client has to
    // know it by then, which is why this comes after the notice.
    if (replaces) return take_over(call_id, caller->ulReplacedCallId);
    CallServiceDispatchCallEvt(CALL_E_EVT_CALL_INCOMING, call_id);
    return 0;
}

uint32_t CallServiceOnRingbackCall(uint32_t call_id, uint32_t parameter, const char* preset_message) {
    CALL_S_CALL_INFO info{};
    if (const uint32_t result = CallBasicGetCallInfo(call_id, &info)) return result;
    copy_text(info.stCallStateInfo.acPresetMsg, text_or_empty(preset_message));
    Call_NotifyRingbackState(call_id, &info, parameter);
    CallServiceDispatchCallEvt(CALL_E_EVT_CALL_RINGBACK, call_id);
    return 0;
}

uint32_t CallServiceOnConnectedCall(uint32_t call_id) {
    const CALL_S_BASIC_CALL* call = find_call(call_id);
    if (!call) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    // For a call that carries a feature, being connected means that the service was accepted. It
    // ends here, without a notice of connection or an event.
    if (const Feature* feature = find_feature(call->enServiceCallType)) {
        ipt_service_accepted(call_id, *feature);
        return 0;
    }
    // Only the client's notice and the steps in tell_connected are left out for a server
    // conference; the quality notice and the event still follow.
    if (!CallBasicIsServerConfCall(call_id))
        if (const uint32_t result = tell_connected(call_id)) return result;
    CALL_NotifyQosBaseInfo(call_id);
    CallServiceDispatchCallEvt(CALL_E_EVT_CALL_CONNECTED, call_id);
    // Comes last, when the client and the other services know that the call is connected.
    if (CallBasicCallIsInLConf(call_id)) CallBasicJoinLocalConf(call_id);
    return 0;
}

uint32_t CallServiceOnEndCall(uint32_t call_id, const PA_S_CALL_END_INFO* end) {
    if (!end) return CALL_E_ERR_PARAM_ERROR;
    // Copied before the channels are closed, so that the reasons stay the same whatever closing
    // does to the record behind the pointer.
    const PA_S_CALL_END_INFO reason = *end;
    CallBasicOnCloseChannel(call_id);
    const CALL_S_BASIC_CALL* call = find_call(call_id);
    if (!call) return CALL_E_ERR_PARAM_ERROR;
    CallAccountOnEndCallReReg(call->account);
    if (const Feature* feature = find_feature(call->enServiceCallType)) {
        // A reason code of 0 is a normal end, and then the service isn't reported as refused.
        if (reason.ulReasonCode != 0) ipt_service_refused(call_id, *feature);
        return 0;
    }

    // Nobody hears of an end without a beginning.
    if (call->client_is_unaware) CallServiceOnOutgoingCall(call_id);
    CALL_S_CALL_INFO info{};
    if (const uint32_t result = CallBasicGetCallInfo(call_id, &info)) return result;
    // Filled in after the info has been fetched, since fetching would write over them.
    info.stCallStateInfo.ulReasonCode = reason.ulReasonCode;
    info.stCallStateInfo.ulNonStdReason = reason.ulNonStdReason;
    info.stCallStateInfo.ulCause = end_cause_of(reason.ulDetailCode);
    // For a server conference only this notice is left out; the linkage is still undone and the
    // event dispatched.
    if (!CallBasicIsServerConfCall(call_id)) tell_ended(call_id, info);
    CallLinkageDestroyLinkCall(call_id);
    CallServiceDispatchCallEvt(CALL_E_EVT_CALL_ENDED, call_id);
    return 0;
}

uint32_t CallServiceOnDestroyCall(uint32_t call_id) {
    CALL_S_CALL_INFO info{};
    if (const uint32_t result = CallBasicGetCallInfo(call_id, &info)) return result;
    // The client gets no such notice for calls that carry a feature, but the event below goes out
    // for them too.
    if (!find_feature(find_call(call_id)->enServiceCallType))
        CALL_NotifyCallStateChange(call_id, CALL_E_EVT_CALL_DESTROY, &info);
    CallServiceDispatchCallEvt(CALL_E_EVT_CALL_DESTROY, call_id);
    // The call being destroyed doesn't count as another one. With two calls, the first to go
    // leaves the wish standing, and the second fulfils it. The mark is cleared before the client
    // is told, so a wish made during the notice isn't lost.
    if (relogin_wanted && CallBasicIsNoOtherCall(call_id)) {
        relogin_wanted = false;
        LOG_INFO("message(relogin),notify ui to Authorize All!");
        CallServiceNotifyUiReloginRequest();
    }
    return 0;
}

void CallServiceRequestReloginAfterCalls() { relogin_wanted = true; }

}  // namespace zan
