#include "calls/ending/hang_up.h"
#include "calls/steps/service_blocks.h"

#include "calls/call_record.h"
#include "calls/ending/end_call.h"
#include "common/log.h"
#include "messages/call_thread.h"
#include "zan_call/errors.h"

namespace zan {

uint32_t CallServiceEndCall(uint32_t call_id) {
    if (!find_call(call_id)) {
        LOG_WARNING("CALLID(id=0x%x) Error CALL_E_ERR_CALLID_NOEXIT_ERROR!", call_id);
        return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    }
    return CallBasicEndCall(call_id);
}

uint32_t CallServiceInternalHangupCall(uint32_t call_id) {
    if (call_id != no_id) call_thread::post([call_id] { CallServiceEndCall(call_id); });
    return 0;
}

uint32_t CallServiceClearAll() {
    CallServiceDestroyAllService();
    CallBasicEndAllIdelStateCall();
    CallBasicEndCallByState(CALL_E_CALL_STATE_IN);
    CallBasicEndOutgoingCalls();
    CallBasicEndHeldCalls();
    CallBasicEndLiveCalls();
    return 0;
}

}  // namespace zan
