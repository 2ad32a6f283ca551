// How large and how fast the pictures are that one side of a call takes: the parameters of its formats.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "common/stream_offer.h"

namespace zan::sip {

struct H264Parameters {
    uint8_t profile = 66;
    uint16_t level = 10;  // level_idc
    uint32_t packet_mode = 0;
    uint32_t max_mbps = 0, max_fs = 0, max_br = 0;  // beyond the level; 0: as it says
    bool levels_may_differ = false;                 // between the two directions

    uint32_t rate() const;  // macroblocks a second ...
    uint32_t size() const;  // ... and of a picture that this side takes in all

    static H264Parameters parse(std::string_view text);
    std::string text() const;
};

struct H263Size {
    std::string_view name;
    uint32_t width, height;
};
inline constexpr std::array<H263Size, 5> h263_sizes{
    {{"SQCIF", 128, 96}, {"QCIF", 176, 144}, {"CIF", 352, 288}, {"CIF4", 704, 576}, {"CIF16", 1408, 1152}}};

struct H263Parameters {
    // From one picture to the next, in 1/30 s, by size; 0: this size isn't taken.
    std::array<uint32_t, h263_sizes.size()> intervals{};

    static H263Parameters parse(std::string_view text);
    std::string text() const;
    std::optional<size_t> largest() const;  // in h263_sizes
};

// What both sides can do with a codec that they share; nothing: no picture suits both.
std::optional<std::string> common_parameters(const Codec& codec, std::string_view ours, std::string_view theirs);
// The requests about pictures that both sides understand.
std::string common_feedback(std::string_view ours, std::string_view theirs);

}  // namespace zan::sip
