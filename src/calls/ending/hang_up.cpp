#include "calls/ending/hang_up.h"

#include "calls/call_record.h"
#include "calls/ending/end_call.h"
#include "calls/find_call.h"
#include "calls/steps/service_blocks.h"
#include "common/log.h"
#include "platform/call_thread/call_thread.h"
#include "zan_call/errors.h"

namespace zan {

void hang_up_later(uint32_t call_id) {
    call_thread::post([call_id] {
        if (Call* call = find_call(call_id)) logged(end_call(*call));
    });
}

void end_services_and_calls() {
    destroy_all_services();
    end_idle_calls();
    end_calls_in_state(CallState::incoming);
    end_outgoing_calls();
    end_held_calls();
    end_live_calls();
}

}  // namespace zan
