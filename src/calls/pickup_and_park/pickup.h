// Answering a colleague's telephone: the telephone system does it when its code is dialled.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"

struct CALL_S_GROUP_RING;

namespace zan::services {

Result pick_up_group(Call& call, CallType type, const CALL_S_GROUP_RING* ring);
Result pick_up_colleague(Call& call, CallType type, const CALL_S_GROUP_RING* ring);

}  // namespace zan::services
