// Steps that concern every member at once. What was asked for stands in the list until its answer comes.
#pragma once

#include "calls/conference/conference_block.h"
#include "calls/steps/call_id_list.h"
#include "common/result.h"

namespace zan {

// Asks members for a codec that the mixer takes, where theirs doesn't fit.
Result renegotiate_members(uint32_t joining_call, CallIdList* asked);
Result hold_members(CallIdList* held);

// The engine's answer to a change for this call, as the client gets it.
Result media_result(uint32_t result, uint32_t call_id);

}  // namespace zan
