// G.711, which every telephone knows: each sample becomes a byte that keeps fewer digits of loud ones.
#pragma once

#include <bit>
#include <cstdint>

namespace zan::media {

// Eight segments, each twice as coarse as the one below it
constexpr int g711_segment(int loudness) { return std::bit_width(static_cast<uint32_t>(loudness | 0xff)) - 8; }

constexpr int ulaw_bias = 0x84;

constexpr uint8_t to_ulaw(int16_t sample) {
    const int loudness = ulaw_bias + (sample < 0 ? -sample : sample), segment = g711_segment(loudness);
    const int bits = segment > 7 ? 0x7f : segment << 4 | (loudness >> (segment + 3) & 0xf);
    return static_cast<uint8_t>(bits ^ (sample < 0 ? 0x7f : 0xff));
}

constexpr int16_t from_ulaw(uint8_t byte) {
    const int bits = ~byte, loudness = (((bits & 0xf) << 3) + ulaw_bias) << (bits >> 4 & 7);
    return static_cast<int16_t>(bits & 0x80 ? ulaw_bias - loudness : loudness - ulaw_bias);
}

constexpr uint8_t to_alaw(int16_t sample) {
    const int loudness = sample < 0 ? -sample - 1 : sample, segment = g711_segment(loudness);
    const int bits = segment << 4 | (loudness >> (segment ? segment + 3 : 4) & 0xf);
    return static_cast<uint8_t>(bits ^ (sample < 0 ? 0x55 : 0xd5));
}

constexpr int16_t from_alaw(uint8_t byte) {
    const int bits = byte ^ 0x55, segment = bits >> 4 & 7, low = (bits & 0xf) << 4;
    const int loudness = segment ? (low + 0x108) << (segment - 1) : low + 8;
    return static_cast<int16_t>(bits & 0x80 ? loudness : -loudness);
}

}  // namespace zan::media
