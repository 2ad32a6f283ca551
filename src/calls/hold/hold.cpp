#include "calls/hold/hold.h"

#include "calls/ending/end_call.h"
#include "calls/steps/refusals.h"
#include "calls/steps/service_kinds.h"
#include "common/log.h"
#include "zan_call/errors.h"

namespace zan {

uint32_t services::hold_call(CALL_S_BASIC_CALL& call, HoldType type) {
    if (const uint32_t refused = refuse_while_service_runs()) return refused;
    if (call.enCallState != CALL_E_CALL_STATE_LIVE) return 0;
    return run_service(CALL_E_SERVICE_HOLD_CALL, {.ulMainCallID = call.ulCallID, .hold_type = type});
}

uint32_t services::resume_call(CALL_S_BASIC_CALL& asked, HoldType type) {
    const uint32_t call_id = asked.ulCallID;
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
    return run_service(CALL_E_SERVICE_UNHOLD_CALL, {.ulMainCallID = call_id, .hold_type = type});
}

}  // namespace zan
