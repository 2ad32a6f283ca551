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

uint32_t tell(uint32_t call_id, uint32_t event, uint32_t reason = 0) {
    CALL_S_CALL_INFO info{};
    if (const uint32_t result = CallBasicGetCallInfo(call_id, &info)) return result;
    info.stCallStateInfo.ulReasonCode = reason;
    return CALL_NotifyCallStateChange(call_id, event, &info);
}

uint32_t tell_and_dispatch(uint32_t call_id, uint32_t event, uint32_t reason = 0) {
    const uint32_t result = tell(call_id, event, reason);
    CallServiceDispatchCallEvt(event, call_id);
    return result;
}

using ToConferenceControl = uint32_t (*)(uint32_t, uint32_t);

// The client knows these calls by their conference; a conference control beside it knows the call.
uint32_t tell_of_conference_call(uint32_t call_id, uint32_t result, ToConferenceControl to_control, uint32_t success,
                                 uint32_t failure) {
    const CALL_S_BASIC_CALL* call = find_call(call_id);
    if (!call) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    if (CallServiceGetConfCtrlFlag() && !CallConfigCheckIfPhoneJointOn(call->account))
        return to_control(call_id, result);
    return CALL_NotifyServerConfOperateResult(result ? failure : success, call->service.server_conference, result,
                                              nullptr, 0);
}

uint32_t tell_recorded(uint32_t call_id, uint32_t event) {
    const CALL_S_BASIC_CALL* call = find_call(call_id);
    if (!call) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    const uint32_t conference = call->service.server_conference;
    return conference ? CALL_NotifyRecordResult(event, conference, 1) : CALL_NotifyRecordResult(event, call_id, 0);
}

}  // namespace

uint32_t CallServiceOnHoldCallResult(uint32_t call_id, uint32_t result) {
    const uint32_t event = result ? CALL_E_EVT_CALL_HOLD_FAILED : CALL_E_EVT_CALL_HOLD_SUCCESS;
    if (!CallBasicIsServerConfCall(call_id)) return tell_and_dispatch(call_id, event);
    CallServiceDispatchCallEvt(event, call_id);
    return tell_of_conference_call(call_id, result, CALL_NotifyConfCtrlHoldResult, CALL_E_EVT_SERVERCONF_HOLD_SUCESS,
                                   CALL_E_EVT_SERVERCONF_HOLD_FAILED);
}

uint32_t CallServiceOnUnholdCallResult(uint32_t call_id, uint32_t result) {
    const uint32_t event = result ? CALL_E_EVT_CALL_UNHOLD_FAILED : CALL_E_EVT_CALL_UNHOLD_SUCCESS;
    if (CallBasicIsServerConfCall(call_id)) {
        CallServiceDispatchCallEvt(event, call_id);
        return tell_of_conference_call(call_id, result, CALL_NotifyConfCtrlUnholdResult,
                                       CALL_E_EVT_SERVERCONF_UNHOLD_SUCESS, CALL_E_EVT_SERVERCONF_UNHOLD_FAILED);
    }
    const uint32_t told = tell_and_dispatch(call_id, event);
    // Both sides asked at once: it can be tried again.
    constexpr uint32_t request_pending = 491;
    if (result != 0 && result != request_pending) CallServiceInternalHangupCall(call_id);
    return told;
}

uint32_t CallServiceOnBldTransferCallResult(uint32_t call_id, uint32_t result) {
    const CALL_S_BASIC_CALL* call = find_call(call_id);
    if (!call) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    uint32_t told = 0;
    if (call->service.one_key_to_voicemail)
        told = tell(call_id,
                    result ? CALL_E_EVT_CALL_ONEKEY_TO_WM_ON_CALL_FAIL : CALL_E_EVT_CALL_ONEKEY_TO_WM_ON_CALL_SUCCESS);
    else if (!call->parked)
        told = tell(call_id, result ? CALL_E_EVT_CALL_BLD_TRANSFER_FAILED : CALL_E_EVT_CALL_BLD_TRANSFER_SUCCESS);
    else if (result)
        told = tell(call_id, CALL_E_EVT_CALL_CALLPARK_FAILED);
    CallServiceDispatchCallEvt(result ? CALL_E_EVT_CALL_BLD_TRANSFER_FAILED : CALL_E_EVT_CALL_BLD_TRANSFER_SUCCESS,
                               call_id);
    return result ? told : 0;
}

uint32_t CallServiceOnBldTransferRecvSucRsp(uint32_t call_id) {
    return tell(call_id, CALL_E_EVT_CALL_BLD_TRANSFER_RECV_SUC_RSP);
}

uint32_t CallServiceOnAtdTransferCallResult(uint32_t call_id, uint32_t result) {
    return tell_and_dispatch(call_id,
                             result ? CALL_E_EVT_CALL_ATD_TRANSFER_FAILED : CALL_E_EVT_CALL_ATD_TRANSFER_SUCCESS);
}

uint32_t CallServiceOnMobileExtendlResult(uint32_t call_id, uint32_t result) {
    return tell_and_dispatch(
        call_id, result ? CALL_E_EVT_CALL_MOBILE_EXTEND_FAILED : CALL_E_EVT_CALL_MOBILE_EXTEND_SUCCESS, result);
}

uint32_t CallServiceOnTransferToConfResult(uint32_t call_id, uint32_t result) {
    CallServiceDispatchCallEvt(
        result ? CALL_E_EVT_SERVERCONF_TRANSFERTOCONF_FAILED : CALL_E_EVT_SERVERCONF_TRANSFERTOCONF_SUCCESS, call_id);
    return 0;
}

uint32_t CallServiceOnRecordResult(uint32_t call_id, uint32_t result) {
    return tell_recorded(call_id, result ? CALL_E_EVT_CALL_RECORD_FAILED : CALL_E_EVT_CALL_RECORD_SUCCESS);
}

uint32_t CallServiceOnUnrecordResult(uint32_t call_id, uint32_t result) {
    return tell_recorded(call_id, result ? CALL_E_EVT_CALL_UNRECORD_FAILED : CALL_E_EVT_CALL_UNRECORD_SUCCESS);
}

}  // namespace zan
