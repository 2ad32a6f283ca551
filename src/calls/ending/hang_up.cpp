/*
 * Ends one call later, or many at once, by handing each to end_call. The functions for many calls
 * first destroy the running operations, then go through the calls state by state.
 */
#include "calls/ending/hang_up.h"

#include <cstring>

#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_record.h"
#include "calls/ending/end_call.h"
#include "calls/find_call.h"
#include "calls/steps/operations.h"
#include "common/log.h"
#include "platform/call_thread/call_thread.h"
#include "zan_call/errors.h"

namespace zan {

void hang_up_later(uint32_t call_id) {
    call_thread::post([call_id] {
        if (Call* call = find_call(call_id)) logged(end_call(*call));
    });
}

// Only a SIP call with a connection is asked for its address; others keep the empty text and count
// as IPv4. A colon marks IPv6.
bool runs_over_ipv6(const Call& call) {
    char address[64] = "";  // none yet: IPv4, as a rule
    if (call.protocol == Protocol::sip && call.connection != no_id)
        logged(sip::get_local_address_of_connection(call.connection, address, sizeof address));
    return std::strchr(address, ':') != nullptr;
}

void end_calls_over(bool ipv6) {
    const auto is_lost = [ipv6](const Call& call) {
        return call.state != CallState::destroyed && runs_over_ipv6(call) == ipv6;
    };
    // If no call is affected, the operations are left running too.
    if (!first_call(is_lost)) return;
    destroy_all_operations();
    // State and network are tested afresh at each place, since ending one call can change others.
    for (const CallState state :
         {CallState::idle, CallState::incoming, CallState::outgoing, CallState::held, CallState::live})
        for (Call& call : all_calls())
            if (call.state == state && is_lost(call)) logged(end_call(call));
}

void end_operations_and_calls() {
    destroy_all_operations();
    end_idle_calls();
    end_calls_in_state(CallState::incoming);
    end_outgoing_calls();
    end_held_calls();
    end_live_calls();
}

}  // namespace zan
