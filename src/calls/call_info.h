// A call as the client sees it.
#pragma once

#include "calls/call_record.h"
#include "events/event_of_call.h"

namespace zan {

struct ConnectionInfo;

CALL_S_CALL_INFO info_of(const Call& call);
CALL_S_CALL_INFO info_of(const ConnectionInfo& refused_caller);

// The client hears of a call with all that there is to know. `reason`: why something went wrong.
void tell_state(const Call& call, StateOfCall event, uint32_t reason = 0);
// The operations that wait for it hear of it too, and may end the call.
void tell_state_to_all(const Call& call, StateOfCall event, uint32_t reason = 0);

}  // namespace zan
