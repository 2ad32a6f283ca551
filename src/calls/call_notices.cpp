/*
 * Turns small happenings in a running call into events for the client: modifications, session
 * changes, encryption, intercom pickup and news of the other party. Most functions look the call
 * up by its id, fill a record from it and send that; a missing call gives an error instead of an
 * event. Modification results and new details of the remote party also go to the waiting
 * operations through CallServiceDispatchCallEvt. Whether a failed event reaches the caller
 * differs: some functions return the error, others only log it and return 0.
 */
#include "calls/call_notices.h"

#include <algorithm>

#include "calls/call_info.h"
#include "calls/changes/modify_call.h"
#include "calls/feature_codes/service_codes.h"
#include "calls/find_call.h"
#include "calls/steps/refusals.h"
#include "calls/steps/services.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/call_media.h"
#include "events/calls.h"
#include "events/telephone_services.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

constexpr uint32_t refused_argument = 1;

// A client's answer that never reached it is worth a line, no more.
uint32_t log_failure(uint32_t result, uint32_t event, uint32_t id) {
    // The result passes through unchanged, so a caller may return it or drop it after the log
    // line.
    if (result) LOG_ERROR("event %u of 0x%x can't be sent, error 0x%x", event, id, result);
    return result;
}

uint32_t tell_session(uint32_t call_id, const CALL_S_CALL_INFO& call, uint32_t hold_type) {
    CALL_S_SESSION_MODIFIED session{};
    session.ulCallID = call_id;
    session.bIsFocus = call.bIsFocus;
    // Only a focus value of exactly 1 brings the conference's type and id along; otherwise both
    // stay empty from the initialisation above.
    if (call.bIsFocus == 1) {
        copy_text(session.acServerConfType, text_of(call.acServerConfType));
        copy_text(session.acServerConfID, text_of(call.acServerConfID));
    }
    session.ulOrientType = call.ulOrientType;
    copy_text(session.acLocalAddr, text_of(call.acLocalAddr));
    copy_text(session.acRemoteAddr, text_of(call.acRemoteAddr));
    // Comes from the notice's parameter, not from the call's own information like the rest.
    session.enHoldType = hold_type;
    session.enAudioSendMode = call.enAudioSendMode;
    session.enVideoSendMode = call.enVideoSendMode;
    session.enDataSendMode = call.enDataSendMode;
    session.bIsLowBWSwitchToAudio = call.bIsLowBWSwitchToAudio;
    session.ulConfMediaType = call.ulConfMediaType;
    session.enConfTopology = call.enConfTopology;
    session.bIsSvcCall = call.bIsSvcCall;
    session.ucSvcLableCount = call.ucSvcLableCount;
    // Copies the whole array whatever the count says, so the session's array must be at least as
    // long as the call's.
    if (call.bIsSvcCall) std::ranges::copy(call.aulSvcLable, session.aulSvcLable);
    return tell(events::session_modified, call_id, call.stCallStateInfo.ulSipAccountID, session);
}

}  // namespace

// ---- Changes of a running call

uint32_t CallServiceModifyCall(uint32_t call_id) {
    // The caller gets 0 even when the modification fails; the client learns of the failure through
    // the notice with 1.
    if (const uint32_t result = for_call<CallBasicModifyCall>(call_id)) {
        LOG_ERROR("ModifyCall failed!! lRet = %d", result);
        CallBasicNotifyUIModifyCallType(call_id, 1);
    }
    return 0;
}

// A result of 0 is success; anything else becomes the reason code. With result 5 on an intercom
// call the client gets intercom_pickup_failed with reason 5, then the operations get
// CALL_E_EVT_CALL_MODIFY_FAILED. For other calls only the operations hear of it here, and 0 is
// returned.
uint32_t CallServiceOnModifyCallResult(uint32_t call_id, uint32_t result) {
    CALL_S_CALL_INFO info{};
    if (CallBasicGetCallInfo(call_id, &info)) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    info.stCallStateInfo.ulReasonCode = result;
    uint32_t told = 0;
    constexpr uint32_t intercom = 1;
    if (info.enUriType == intercom) {
        const StateOfCall event = result ? events::intercom_pickup_failed : events::intercom_pickup_success;
        told = log_failure(tell(event, call_id, info), event.id, call_id);
    }
    // Runs even if the client could not be told, unlike in CallServiceOnUpdateRemoteInfo.
    CallServiceDispatchCallEvt(result ? CALL_E_EVT_CALL_MODIFY_FAILED : CALL_E_EVT_CALL_MODIFY_SUCCESS, call_id);
    return told;
}

// The parameter is handed on as the hold type of the session.
uint32_t CallServiceOnSessionModified(uint32_t call_id, uint32_t parameter) {
    CALL_S_CALL_INFO info{};
    if (const uint32_t result = CallBasicGetCallInfo(call_id, &info)) return result;
    return tell_session(call_id, info, parameter);
}

uint32_t CallServiceOnRTPChannalCreated(uint32_t call_id) {
    const CALL_S_BASIC_CALL* call = find_call(call_id);
    if (!call) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    // A failed event is logged only; the caller still gets 0, as in the function below.
    log_failure(tell(events::rtp_created, call_id, call->account), CALL_E_EVT_CALL_RTP_CREATED, call_id);
    return 0;
}

uint32_t CallServiceOnSRTPStatChanged(uint32_t call_id, uint32_t encrypted) {
    if (const uint32_t refused = refuse_missing_call(call_id)) return refused;
    log_failure(tell(events::srtp_state, call_id, encrypted), CALL_E_EVT_CALL_SRTP_STATE, call_id);
    return 0;
}

// ---- Intercom

uint32_t CallServicePickupIntercomCall(uint32_t call_id) {
    // This check is what allows the lookup below to be dereferenced without a test of its own.
    if (const uint32_t refused = refuse_missing_call(call_id)) return refused;
    // Picking up is a modification of the call, hence the intercom events in
    // CallServiceOnModifyCallResult. An error here goes straight back to the caller.
    return CallBasicModifyCall(*find_call(call_id));
}

uint32_t CallServiceOnIntercomBePickUp(uint32_t call_id) {
    CALL_S_CALL_INFO info{};
    if (const uint32_t result = CallBasicGetCallInfo(call_id, &info)) return result;
    return tell(events::intercom_picked_up, call_id, info);
}

// ---- Who is on the other side

uint32_t CallServiceOnUpdateRemoteInfo(uint32_t call_id) {
    CALL_S_CALL_INFO info{};
    if (const uint32_t result = CallBasicGetCallInfo(call_id, &info)) return result;
    // When the client can't be told, the operations are not told either.
    if (const uint32_t result = tell(events::remote_info_updated, call_id, info))
        return log_failure(result, CALL_E_EVT_CALL_UPATE_REMOTEINFO, call_id);
    CallServiceDispatchCallEvt(CALL_E_EVT_CALL_UPATE_REMOTEINFO, call_id);
    return 0;
}

uint32_t CallServiceOnPickUpRemoteInfo(uint32_t call_id, const char* number, const char* name) {
    const CALL_S_BASIC_CALL* call = find_call(call_id);
    if (!call) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    // A nonzero network environment ends this quietly with 0, before the texts are even checked.
    if (CallConfigGetNetworkEnvironment(call->account) != 0) return 0;
    // Must precede the string_view below, which can't be built from a null pointer.
    if (!number || !name) return refused_argument;
    if (call->enServiceCallType != ipt_group_pickup && call->enServiceCallType != ipt_directed_pickup) return 0;
    std::string_view shown = name;
    // Takes off one pair of quotes: "Ann" becomes Ann, and a missing closing quote does no harm.
    // Two quotes alone give an empty name, while a single one has fewer than 2 characters and
    // stays as it is.
    if (shown.size() >= 2 && shown.starts_with('"')) {
        shown.remove_prefix(1);
        if (shown.ends_with('"')) shown.remove_suffix(1);
    }
    CALL_S_REMOTE_PARTY party{};
    copy_text(party.acNumber, number);
    copy_text(party.acName, shown);
    return tell(events::pickup_remote_info, call_id, party);
}

}  // namespace zan
