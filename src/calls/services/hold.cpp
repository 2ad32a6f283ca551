#include "calls/services/hold.h"

#include "calls/basic/end_call.h"
#include "calls/basic/hold_call.h"
#include "calls/engine/refusals.h"
#include "calls/engine/service_kinds.h"
#include "common/log.h"
#include "zan_call/errors.h"

namespace zan {

uint32_t CallServiceHoldCall(uint32_t call_id, uint32_t hold_type) {
    if (const uint32_t refused = refuse_missing_call(call_id)) return refused;
    if (hold_type >= CALL_E_HOLD_BUTT) {
        LOG_ERROR("enHoldType(type=%d) Error!", hold_type);
        return CALL_E_ERR_PARAM_ERROR;
    }
    if (const uint32_t refused = refuse_while_service_runs()) return refused;
    if (find_call(call_id)->enCallState != CALL_E_CALL_STATE_LIVE) return 0;

    CALL_S_CALL_SERVICE* service = nullptr;
    if (const uint32_t result = CallServiceCreateService(CALL_E_SERVICE_HOLD_CALL, &service)) return result;
    service->ulMainCallID = call_id;
    const uint32_t result = CallBasicHoldSpecialLiveCall(call_id, &service->stHoldingList, hold_type);
    if (service->stHoldingList.empty()) CallServiceDestroyService(service);
    return result;
}

uint32_t CallServiceUnholdCall(uint32_t call_id, uint32_t hold_type) {
    if (const uint32_t refused = refuse_missing_call(call_id)) return refused;
    if (const uint32_t refused = refuse_while_service_runs()) return refused;
    CallBasicEndAllIdelStateCall();
    CallBasicEndOutgoingCalls();
    const CALL_S_BASIC_CALL* call = find_call(call_id);
    if (!call) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    if (call->enCallState == CALL_E_CALL_STATE_LIVE) return 0;
    if (call->enCallState != CALL_E_CALL_STATE_HOLD) {
        LOG_ERROR("Call State(%d) Error!", call->enCallState);
        return CALL_E_ERR_CALL_STATE_ERROR;
    }

    CALL_S_CALL_SERVICE* service = nullptr;
    if (const uint32_t result = CallServiceCreateService(CALL_E_SERVICE_UNHOLD_CALL, &service)) return result;
    service->ulMainCallID = call_id;
    if (const uint32_t result = CallBasicHoldAllActiveCallExclude(call_id, &service->stHoldingList)) {
        CallServiceDestroyService(service);
        return result;
    }
    // Whatever was asked: after others had to be held, the call comes back plainly.
    service->hold_type = service->stHoldingList.empty() ? hold_type : CALL_E_HOLD_UNHOLD;
    return act_after_holds(service);
}

}  // namespace zan
