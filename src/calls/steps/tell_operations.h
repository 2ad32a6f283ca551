// Tells the operations that wait for something to happen to a call.
#pragma once

#include <cstdint>

namespace zan {

void tell_operations(uint32_t event, uint32_t call_id);

}  // namespace zan
