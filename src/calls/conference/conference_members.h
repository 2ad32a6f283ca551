// Steps that concern every member at once. What was asked for stands in the list until its answer comes.
#pragma once

#include "calls/conference/conference_block.h"
#include "calls/steps/call_id_list.h"
#include "common/result.h"

namespace zan {

// Asks members for a codec that the mixer takes, where theirs doesn't fit.
Result renegotiate_members(uint32_t joining_call, CallIdList& asked);
Result hold_members(CallIdList& held);

}  // namespace zan
