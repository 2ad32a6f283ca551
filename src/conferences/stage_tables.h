// What conferences do in the stages of their members' calls.
#pragma once

#include "calls/incoming/offered_call.h"
#include "calls/stages.h"

namespace zan::conferences {

// The server of a conference that this client has asked for may call: it is awaited, or was given up meanwhile.
std::optional<Result> meet_own_conference(ConnectionInfo& caller);

extern const StageTable conference_stages;
extern const StageTable conference_end_stages;
extern const StageTable picture_stages;
extern const StageTable two_party_stages;

}  // namespace zan::conferences
