// The last thing that happens to a call.
#include "calls/call_timers.h"
#include "calls/ending/end_call.h"
#include "calls/media/session.h"
#include "calls/stages.h"
#include "common/log.h"

namespace zan {

void destroy_call(Call& call) {
    if (call.state == CallState::destroyed) return;
    LOG_INFO("Destory BasicCall callid=0x%x, index=%u, enCallCallType=%u", call.id, call.id & 0xFF,
             as_number(call.feature));
    call.state = CallState::destroyed;
    logged(run_stage(call, CallStage::destroyed));

    stop_clocks(call.timers);
    delete_media_session(call);

    // A stage of this call may still be running further up: then the place is free once that one has returned.
    if (call.running_stages == 0)
        call = {};
    else
        call.in_use = false;
}

}  // namespace zan
