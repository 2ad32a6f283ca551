// How large and how fast the pictures are that one side of a call takes: the parameters of its formats.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "common/h263_sizes.h"
#include "common/h264_levels.h"
#include "common/stream_offer.h"

namespace zan::sip {

struct H264Parameters {
    uint8_t profile = h264_baseline;
    std::optional<uint8_t> constraints = {};  // of the profile; none: as everybody takes it
    uint16_t level = 10;                      // level_idc
    uint32_t packet_mode = 0;
    uint32_t max_mbps = 0, max_fs = 0, max_br = 0;  // beyond the level; 0: as it says
    bool levels_may_differ = false;                 // between the two directions

    uint32_t rate() const;  // macroblocks a second ...
    uint32_t size() const;  // ... and of a picture that this side takes in all

    static H264Parameters parse(std::string_view text);
    std::string text() const;
};

// One that this side takes. Smaller ones may come as fast.
struct H263Picture {
    uint32_t width = 0, height = 0;
    uint32_t interval = 1;  // from one to the next, in 1/30 s

    bool has_name() const { return has_h263_name(width, height); }
    bool operator==(const H263Picture&) const = default;
};

struct H263Parameters {
    static constexpr ptrdiff_t most_custom = 8;  // as many as clients see
    std::vector<H263Picture> pictures = {};      // the largest first

    void add(const H263Picture& picture);  // what H.263 can't show is left out
    // The largest that still moves at so many kbit/s, else the smallest; null: there is none.
    const H263Picture* best(uint32_t rate) const;
    bool has_custom() const;

    static H263Parameters parse(std::string_view text);
    std::string text() const;
};

// What both sides can do with a codec that they share; nothing: no picture suits both.
std::optional<std::string> common_parameters(const Codec& codec, std::string_view ours, std::string_view theirs);
// The requests about pictures that both sides understand.
std::string common_feedback(std::string_view ours, std::string_view theirs);

}  // namespace zan::sip
