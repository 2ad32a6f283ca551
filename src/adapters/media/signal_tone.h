// Dial tone, busy tone and the like for a call.
#pragma once

#include <cstdint>

#include "common/result.h"

namespace zan {

Result play_call_tone(uint32_t tone);
void stop_playing_tone();

}  // namespace zan
