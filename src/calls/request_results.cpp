#include "calls/request_results.h"

#include "calls/call_info.h"
#include "calls/call_record.h"
#include "calls/conference/call_conference_data.h"
#include "calls/conference/conference_control_mode.h"
#include "calls/ending/hang_up.h"
#include "calls/steps/services.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "events/conference_control.h"
#include "events/events.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

uint32_t tell(CALL_S_BASIC_CALL& call, uint32_t event, uint32_t reason = 0) {
    CALL_S_CALL_INFO info = info_of(call);
    info.stCallStateInfo.ulReasonCode = reason;
    return CALL_NotifyCallStateChange(call.ulCallID, event, &info);
}

uint32_t tell_and_dispatch(CALL_S_BASIC_CALL& call, uint32_t event, uint32_t reason = 0) {
    const uint32_t result = tell(call, event, reason);
    CallServiceDispatchCallEvt(event, call.ulCallID);
    return result;
}

using ToConferenceControl = uint32_t (*)(uint32_t, uint32_t);

// The client knows these calls by their conference; a conference control beside it knows the call.
uint32_t tell_of_conference_call(CALL_S_BASIC_CALL& call, uint32_t result, ToConferenceControl to_control,
                                 uint32_t success, uint32_t failure) {
    if (CallServiceGetConfCtrlFlag() && !CallConfigCheckIfPhoneJointOn(call.account))
        return to_control(call.ulCallID, result);
    return CALL_NotifyServerConfOperateResult(result ? failure : success, call.service.server_conference, result,
                                              nullptr, 0);
}

uint32_t tell_recorded(CALL_S_BASIC_CALL& call, uint32_t event) {
    const uint32_t conference = call.service.server_conference;
    return conference ? CALL_NotifyRecordResult(event, conference, 1)
                      : CALL_NotifyRecordResult(event, call.ulCallID, 0);
}

}  // namespace

uint32_t CallServiceOnHoldCallResult(CALL_S_BASIC_CALL& call, uint32_t result) {
    const uint32_t event = result ? CALL_E_EVT_CALL_HOLD_FAILED : CALL_E_EVT_CALL_HOLD_SUCCESS;
    if (!CallBasicIsServerConfCall(call)) return tell_and_dispatch(call, event);
    CallServiceDispatchCallEvt(event, call.ulCallID);
    return tell_of_conference_call(call, result, CALL_NotifyConfCtrlHoldResult, CALL_E_EVT_SERVERCONF_HOLD_SUCESS,
                                   CALL_E_EVT_SERVERCONF_HOLD_FAILED);
}

uint32_t CallServiceOnUnholdCallResult(CALL_S_BASIC_CALL& call, uint32_t result) {
    const uint32_t event = result ? CALL_E_EVT_CALL_UNHOLD_FAILED : CALL_E_EVT_CALL_UNHOLD_SUCCESS;
    if (CallBasicIsServerConfCall(call)) {
        CallServiceDispatchCallEvt(event, call.ulCallID);
        return tell_of_conference_call(call, result, CALL_NotifyConfCtrlUnholdResult,
                                       CALL_E_EVT_SERVERCONF_UNHOLD_SUCESS, CALL_E_EVT_SERVERCONF_UNHOLD_FAILED);
    }
    const uint32_t told = tell_and_dispatch(call, event);
    // Both sides asked at once: it can be tried again.
    constexpr uint32_t request_pending = 491;
    if (result != 0 && result != request_pending) CallServiceInternalHangupCall(call.ulCallID);
    return told;
}

uint32_t CallServiceOnBldTransferCallResult(CALL_S_BASIC_CALL& call, uint32_t result) {
    uint32_t told = 0;
    if (call.service.one_key_to_voicemail)
        told = tell(call,
                    result ? CALL_E_EVT_CALL_ONEKEY_TO_WM_ON_CALL_FAIL : CALL_E_EVT_CALL_ONEKEY_TO_WM_ON_CALL_SUCCESS);
    else if (!call.parked)
        told = tell(call, result ? CALL_E_EVT_CALL_BLD_TRANSFER_FAILED : CALL_E_EVT_CALL_BLD_TRANSFER_SUCCESS);
    else if (result)
        told = tell(call, CALL_E_EVT_CALL_CALLPARK_FAILED);
    CallServiceDispatchCallEvt(result ? CALL_E_EVT_CALL_BLD_TRANSFER_FAILED : CALL_E_EVT_CALL_BLD_TRANSFER_SUCCESS,
                               call.ulCallID);
    return result ? told : 0;
}

uint32_t CallServiceOnBldTransferRecvSucRsp(CALL_S_BASIC_CALL& call) {
    return tell(call, CALL_E_EVT_CALL_BLD_TRANSFER_RECV_SUC_RSP);
}

uint32_t CallServiceOnAtdTransferCallResult(CALL_S_BASIC_CALL& call, uint32_t result) {
    return tell_and_dispatch(call, result ? CALL_E_EVT_CALL_ATD_TRANSFER_FAILED : CALL_E_EVT_CALL_ATD_TRANSFER_SUCCESS);
}

uint32_t CallServiceOnMobileExtendlResult(CALL_S_BASIC_CALL& call, uint32_t result) {
    return tell_and_dispatch(
        call, result ? CALL_E_EVT_CALL_MOBILE_EXTEND_FAILED : CALL_E_EVT_CALL_MOBILE_EXTEND_SUCCESS, result);
}

uint32_t CallServiceOnTransferToConfResult(CALL_S_BASIC_CALL& call, uint32_t result) {
    CallServiceDispatchCallEvt(
        result ? CALL_E_EVT_SERVERCONF_TRANSFERTOCONF_FAILED : CALL_E_EVT_SERVERCONF_TRANSFERTOCONF_SUCCESS,
        call.ulCallID);
    return 0;
}

uint32_t CallServiceOnRecordResult(CALL_S_BASIC_CALL& call, uint32_t result) {
    return tell_recorded(call, result ? CALL_E_EVT_CALL_RECORD_FAILED : CALL_E_EVT_CALL_RECORD_SUCCESS);
}

uint32_t CallServiceOnUnrecordResult(CALL_S_BASIC_CALL& call, uint32_t result) {
    return tell_recorded(call, result ? CALL_E_EVT_CALL_UNRECORD_FAILED : CALL_E_EVT_CALL_UNRECORD_SUCCESS);
}

}  // namespace zan
