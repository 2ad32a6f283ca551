// Dial tone, busy tone and the like for a call.
#pragma once

#include <cstdint>

namespace zan {

uint32_t play_call_tone(uint32_t tone, uint32_t into_conference);
uint32_t stop_playing_tone();

}  // namespace zan
