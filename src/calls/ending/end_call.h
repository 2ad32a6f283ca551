// Calls end: one, or all of a kind.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"

namespace zan {

Result set_end_reason(Call& call, uint32_t cause, uint32_t reason);
Result end_call(Call& call);

void end_idle_calls();
void end_idle_calls_except(uint32_t call_id);
void end_answered_incoming_calls();
void end_answered_incoming_calls_except(uint32_t call_id);
void end_calls_in_state(CallState state);
void end_outgoing_calls();
void end_live_calls();
void end_held_calls();
// Whoever calls the user, and isn't answered yet, must not keep him from calling others. False: nobody rings.
bool end_a_ringing_call();

// The last thing that happens to a call.
void destroy_call(Call& call);

}  // namespace zan
