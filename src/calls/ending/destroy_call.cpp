// The last thing that happens to a call.
#include "calls/call_timers.h"
#include "calls/ending/end_call.h"
#include "calls/media/devices.h"
#include "calls/stages.h"
#include "common/log.h"
#include "platform/media/media_api.h"

namespace zan {

uint32_t CallBasicDestroyCall(CALL_S_BASIC_CALL& call) {
    if (call.enCallState == CALL_E_CALL_STATE_BUTT) return 0;
    LOG_INFO("Destory BasicCall callid=0x%x, index=%u, enCallCallType=%u", call.ulCallID, call.ulCallID & 0xFF,
             call.enServiceCallType);
    call.enCallState = CALL_E_CALL_STATE_BUTT;
    run_stage(call, CallStage::destroyed);
    MEDIA_SetAudioPlayDelay(0);

    stop_clocks(call.timers);
    undo_all_stages(call);
    CallBasicSetVideoMute(0, call);

    // A stage of this call may still be running further up: then the place is free once that one has returned.
    if (call.stages.running == 0)
        call = {};
    else
        call.in_use = false;
    return 0;
}

}  // namespace zan
