// The last thing that happens to a call.
#include "calls/call_devices.h"
#include "calls/call_timers.h"
#include "calls/ending/end_call.h"
#include "calls/find_call.h"
#include "calls/stages.h"
#include "platform/media/media_api.h"

namespace zan {

void callbasicDestroyBasicCall(CALL_S_BASIC_CALL* call) {
    if (!call || !call->in_use || call->enCallState == CALL_E_CALL_STATE_BUTT) return;
    const uint32_t call_id = call->ulCallID;
    LOG_INFO("Destory BasicCall callid=0x%x, index=%u, enCallCallType=%u", call_id, call_id & 0xFF,
             call->enServiceCallType);
    call->enCallState = CALL_E_CALL_STATE_BUTT;
    run_stage(*call, CallStage::destroyed);
    MEDIA_SetAudioPlayDelay(0);

    stop_clocks(call->timers);
    undo_all_stages(*call);
    CallBasicSetVideoMute(0, call_id);

    // A stage of this call may still be running further up: then the place is free once that one has returned.
    if (call->stages.running == 0)
        *call = {};
    else
        call->in_use = false;
}

uint32_t CallBasicDestroyCall(uint32_t call_id) {
    const FoundCall call = look_up(call_id);
    if (!call) return call.error;
    callbasicDestroyBasicCall(call.call);
    return 0;
}

}  // namespace zan
