// Dial tone, busy tone and the like for a call.
#pragma once

#include <cstdint>

namespace zan {

uint32_t CallMainPlaySignaltone(uint32_t tone, uint32_t into_conference);
uint32_t CallMainStopPlaytone();

}  // namespace zan
