// Holding a call, and going back to one: whoever talks meanwhile is held first.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"

namespace zan {

struct OperationKind;
extern const OperationKind resuming;

namespace services {

Result hold(Call& call, HoldType type);
Result resume(Call& call, HoldType type);

}  // namespace services

}  // namespace zan
