// Steps that concern every member at once. What was asked for stands in the list until its answer comes.
#pragma once

#include "calls/conference/conference_record.h"
#include "calls/steps/call_id_list.h"
#include "calls/steps/operations.h"
#include "common/result.h"

namespace zan {

// Asks members for a codec that the mixer takes, where theirs doesn't fit.
Result renegotiate_members(uint32_t joining_call, CallIdList& asked);
Result hold_members(CallIdList& held);
// The user talks with the conference now: others with whom he talks have to wait, and nobody else is called any more.
Result hold_outsiders(Operation& operation);

const Call* member_in(CallState state);

// Whoever is still asked for another codec, or to come back, waits with the others now.
void stop_fetching_members();

}  // namespace zan
