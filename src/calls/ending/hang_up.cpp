#include "calls/ending/hang_up.h"

#include "calls/call_record.h"
#include "calls/ending/end_call.h"
#include "calls/find_call.h"
#include "calls/steps/service_blocks.h"
#include "common/log.h"
#include "platform/call_thread/call_thread.h"
#include "zan_call/errors.h"

namespace zan {

uint32_t CallServiceInternalHangupCall(uint32_t call_id) {
    if (call_id != no_id) call_thread::post([call_id] { for_call<CallBasicEndCall>(call_id); });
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
