// Answering a colleague's telephone: the telephone system does it when its code is dialled.
#pragma once

#include "calls/call_record.h"

struct CALL_S_GROUP_RING;

namespace zan::services {

uint32_t pick_up_group(Call& call, uint32_t call_type, const CALL_S_GROUP_RING* ring);
uint32_t pick_up_colleague(Call& call, uint32_t call_type, const CALL_S_GROUP_RING* ring);

}  // namespace zan::services
