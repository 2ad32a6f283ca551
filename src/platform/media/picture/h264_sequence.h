// What H.264 says about a whole sequence of pictures before the first of them.
#pragma once

#include <cstdint>
#include <optional>
#include <span>

namespace zan::media {

// How long the numbers of pictures are. 0: it can't be found here. `sequence_set`: without its first byte.
uint32_t bits_of_picture_numbers(std::span<const uint8_t> sequence_set);

struct H264Sequence {
    bool is_interlaced = false;
    bool has_full_range = false;  // black is 0 and white 255, as on screens, instead of 16 and 235
};
// Nothing when a sequence doesn't begin here.
std::optional<H264Sequence> sequence_in(std::span<const uint8_t> picture);

}  // namespace zan::media
