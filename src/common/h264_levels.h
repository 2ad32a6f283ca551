// What profiles and levels of H.264 ask of a decoder.
#pragma once

#include <algorithm>
#include <cstdint>
#include <iterator>

namespace zan {

// profile_idc
enum H264Profile : uint32_t { h264_baseline = 66, h264_main = 77, h264_scalable = 80, h264_high = 100 };

struct H264Level {
    uint16_t number = 0;  // level_idc: 31 is 3.1
    uint32_t rate = 0;    // macroblocks a second
    uint32_t size = 0;    // macroblocks of a picture
};

inline constexpr H264Level h264_levels[] = {
    {10, 1485, 99},     {11, 3000, 396},    {12, 6000, 396},    {13, 11880, 396},    {20, 11880, 396},
    {21, 19800, 792},   {22, 20250, 1620},  {30, 40500, 1620},  {31, 108000, 3600},  {32, 216000, 5120},
    {40, 245760, 8192}, {41, 245760, 8192}, {42, 522240, 8704}, {50, 589824, 22080}, {51, 983040, 36864}};

// The highest one that isn't above the number.
constexpr const H264Level& h264_level(uint32_t number) {
    const auto* const above =
        std::ranges::find_if(h264_levels, [&](const H264Level& level) { return level.number > number; });
    return above == std::begin(h264_levels) ? *above : *std::prev(above);
}

}  // namespace zan
