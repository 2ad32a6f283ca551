// One call takes the place of another: the last step of somebody's attended transfer.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"

namespace zan {

struct OperationKind;
extern const OperationKind replacing, accepting_replacement;

// By their ids: either may have gone since the far end asked.
Result place_replacing_call(uint32_t replaced_call, uint32_t replacing_call);

// As the other one was answered.
Result accept_replacing_call(const Call& replaced, const Call& incoming);

}  // namespace zan
