// All calls of a kind end.
#pragma once

#include "calls/call_record.h"

namespace zan {

void end_idle_calls(uint32_t except = no_id);
void end_outgoing_calls();
// Whoever calls the user, and isn't answered yet, must not keep him from calling others. False: nobody rings.
bool end_a_ringing_call();
bool end_a_conversation();  // rather one that waits. False: there is none

void end_operations_and_calls();  // every one

// After a change of address: who talks over the other kind of network goes on.
void end_calls_over(bool ipv6);
bool runs_over(const Call& call, bool ipv6);

}  // namespace zan
