// How many samples a second the sound of a telephone may have.
#pragma once

#include <cstdint>

namespace zan {

constexpr bool is_sound_rate(uint32_t hertz) { return hertz == 16000 || hertz == 24000 || hertz == 48000; }

}  // namespace zan
