#include "calls/recording.h"

#include "accounts/account_rights.h"
#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_progress.h"
#include "calls/call_refusals.h"
#include "calls/far_end.h"
#include "calls/find_call.h"
#include "common/service_right.h"
#include "config/telephone_system.h"
#include "events/telephone_services.h"

namespace zan {

namespace {

Result ask_for_recording(Call& call, Pending request, bool stop) {
    // A call that is held is still recorded, until somebody stops that.
    if (stop && !call.connected()) return 0;
    if (!stop && call.state != CallState::live) return 1;
    if (call.pending != Pending::none) return refuse_while_waiting(call);
    const uint32_t result = signalling::record_connection(call.connection, call.protocol, stop);
    if (result)
        LOG_ERROR("Record %s Fail, protocol:%u, callID:0x%x, ret:0x%x!", stop ? "off" : "on", as_number(call.protocol),
                  call.id, result);
    else
        call.pending = request;
    return result;
}

}  // namespace

Result record_on(Call& call) { return ask_for_recording(call, Pending::record_on, false); }
Result record_off(Call& call) { return ask_for_recording(call, Pending::record_off, true); }

void on_record_result(Call& call, uint32_t result) {
    if (refuse_unless(call.connected(), call)) return;
    Pending& asked = call.asked_change();
    const bool was_switched_on = asked == Pending::record_on;
    if (!was_switched_on && asked != Pending::record_off) return;
    asked = Pending::none;
    const auto event = was_switched_on ? (result ? events::record_failed : events::record_success)
                                       : (result ? events::unrecord_failed : events::unrecord_success);
    const uint32_t conference = call.conference.id;
    tell(event, conference ? conference : call.id, conference ? 1 : 0);
    send_waiting_modification(call);
}

void on_recorded(Call& call, CallRecording state) {
    call_s_service_info service{};
    logged(get_service_right(call.account, ServiceRight::recording, &service));
    const bool may_record = service.right || !config::telephone_system(call.account).recording_needs_right;
    tell(events::call_recorded, call.id, 0, {as_number(state), may_record});
}

}  // namespace zan
