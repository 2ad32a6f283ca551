// What conferences do in the stages of their members' calls.
#pragma once

#include "calls/incoming/offered_call.h"
#include "calls/stages.h"

namespace zan::conferences {

// A conference that this client is creating may wait for exactly this caller.
std::optional<Result> find_awaiting_call(ConnectionInfo& caller);

extern const StageTable conference_stages;
extern const StageTable conference_end_stages;
extern const StageTable picture_stages;
extern const StageTable two_party_stages;

}  // namespace zan::conferences
