// The last thing that happens to a call.
#include "calls/basic/call_lookup.h"
#include "calls/basic_calls.h"
#include "calls/call_devices.h"
#include "calls/call_media.h"
#include "platform/media/media_api.h"

namespace zan {

void callbasicDestroyBasicCall(CALL_S_BASIC_CALL* call) {
    if (!call || !call->in_use || call->enCallState == CALL_E_CALL_STATE_BUTT) return;
    const uint32_t call_id = call->ulCallID;
    LOG_INFO("Destory BasicCall callid=0x%x, index=%u, enCallCallType=%u", call_id, call_id & 0xFF,
             call->enServiceCallType);
    call->enCallState = CALL_E_CALL_STATE_BUTT;
    CallBasicExcuteStage(CALL_E_CALL_STAGE_DESTROY, call_id);
    MEDIA_SetAudioPlayDelay(0);

    CallTimers& timers = call->timers;
    for (call_thread::TimerId* timer : {&timers.call_io, &timers.call_info, &timers.remote_control, &timers.no_stream,
                                        &timers.aux_token, &timers.qos_report})
        call_thread::stop(*timer);
    CallBasicClearAllStage(call_id);
    CallBasicSetVideoMute(0, call_id);

    // A stage of this call may still be running further up: then the place is free once that one has returned.
    if (call->stages.walks == 0)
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
