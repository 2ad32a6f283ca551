// Holding a call, and going back to one: whoever talks meanwhile is held first.
#pragma once

#include <cstdint>

namespace zan {

uint32_t CallServiceHoldCall(uint32_t call_id, uint32_t hold_type);
uint32_t CallServiceUnholdCall(uint32_t call_id, uint32_t hold_type);

}  // namespace zan
