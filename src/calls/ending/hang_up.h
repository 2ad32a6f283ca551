// Ending one call or all of them.
#pragma once

#include <cstdint>

namespace zan {

struct Call;

// Ends the call after the message being handled: safe wherever the call is still in use.
void hang_up_later(uint32_t call_id);

void end_operations_and_calls();  // ends every operation and every call

// After a change of address: who talks over the other kind of network goes on.
void end_calls_over(bool ipv6);
bool runs_over_ipv6(const Call& call);

}  // namespace zan
