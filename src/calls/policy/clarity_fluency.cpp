// What a bandwidth buys: a clear picture, or a fluent one.

#include <algorithm>
#include <ranges>

#include "calls/policy/video_policy.h"

namespace zan {

namespace {

constexpr uint32_t pixels_of_macroblock = 256;

struct Bought {
    Picture picture;
    uint32_t max_bit_rate = 0;
};

constexpr Bought least_bought(uint32_t frame_rate) { return {{352, 288, frame_rate}}; }

Bought bought_by(const CALL_S_CFG_VIDEO_PARAM& row) {
    return {{row.width, row.height, row.frame_rate}, row.max_bitrate};
}

const VideoParamRows* table_for(const BandwidthPolicy& info) {
    if (!info.tables) return nullptr;
    const bool as_baseline = info.high_as_baseline || info.h264_profile == h264_baseline;
    // Main video has tables 0 to 7, the presentation 8 to 11, where low_level plays no part. High
    // profile, low level and clarity make 4 + 2 + 1 = 7 for main video; a high profile
    // presentation with fluency takes 10.
    const size_t index = info.is_main_video ? (as_baseline ? 0 : 4) + (info.low_level ? 2 : 0) + info.clarity
                                            : (as_baseline ? 8 : 10) + info.clarity;
    return &(*info.tables)[index];
}

// The richest row that the rate pays for.
const CALL_S_CFG_VIDEO_PARAM* row_for(const VideoParamRows* rows, uint32_t rate) {
    // Rows have to rise by bandwidth, as the search runs from the end and takes the first that is
    // cheap enough. Null means no table, or a rate below every row.
    if (!rows) return nullptr;
    for (const CALL_S_CFG_VIDEO_PARAM& row : *rows | std::views::reverse)
        if (row.bandwidth <= rate) return &row;
    return nullptr;
}

// Goes down the table until something suits; `suits` may change the picture.
template <typename Suits>
Bought step_down(const BandwidthPolicy& info, Suits suits) {
    uint32_t rate = info.channel_rate;
    while (const CALL_S_CFG_VIDEO_PARAM* row = row_for(table_for(info), rate)) {
        Bought choice = bought_by(*row);
        const bool is_lowest = choice.picture.width == 352 && choice.picture.height == 288;
        // 352x288 ends the search even if `suits` would refuse it, so the caller has to check the
        // size again where it matters.
        if (is_lowest || suits(choice.picture)) return choice;
        // A rate of 0 - 1 would wrap to the highest number and start again from the top of the
        // table.
        if (row->bandwidth == 0) break;
        // One below the row's own price, so the next search finds a cheaper row and the loop comes
        // to an end.
        rate = row->bandwidth - 1;
    }
    return least_bought(30);
}

Bought within_channel(const BandwidthPolicy& info, const Picture& channel) {
    return step_down(info, [&](Picture& picture) {
        if (!is_larger(picture, channel)) return true;
        // 1280x720 at 30 has 27648000 pixels a second, too many for a channel of 1920x1080 at 10
        // with its 20736000; at 20 it has 18432000 and is taken.
        const bool may_slow_down = picture == Picture{1280, 720, 30} || picture == Picture{704, 576, 30};
        const Picture slower{picture.width, picture.height, 20};
        if (!may_slow_down || is_larger(slower, channel)) return false;
        picture = slower;
        return true;
    });
}

Bought plain(const BandwidthPolicy& info) {
    const CALL_S_CFG_VIDEO_PARAM* row = row_for(table_for(info), info.channel_rate);
    return row ? bought_by(*row) : least_bought(15);
}

struct Adapted {
    H264Format format;
    uint32_t frame_rate;
};

Adapted adapt(const VideoChannelPolicy& channel) {
    if (!channel.adapt_frame_rate) return {h264_format_of_level(channel.level), channel.frame_rate};
    // Level 21 is treated as 20 here, which gives 352x288 instead of 704x288.
    const H264Format format = h264_format_of_level(channel.level == 21 ? 20 : channel.level);
    uint32_t frame_rate = channel.frame_rate;
    if (format == format_cif || format == format_4cif) frame_rate = std::min(frame_rate, 30U);
    return {format, camera_frame_rate(frame_rate)};
}

Picture picture_of(const Adapted& channel) {
    Picture picture = size_of_format(channel.format);
    picture.frame_rate = channel.frame_rate;
    return picture;
}

uint32_t largest_of_level(uint32_t level) {
    constexpr uint32_t highest = 52;  // sizes that no level names have numbers above it
    return level <= highest ? h264_level(level).size * pixels_of_macroblock : UINT32_MAX;
}

}  // namespace

Picture choose_h264_picture(const VideoChannelPolicy& wanted, uint32_t* max_bit_rate) {
    Adapted adapted = adapt(wanted);
    if (!wanted.by_bandwidth) return picture_of(adapted);
    const BandwidthPolicy& info = *wanted.by_bandwidth;

    // A slow big picture is worse than a fast small one.
    if (wanted.clarity_fluency && wanted.adapt_frame_rate && adapted.format == format_4cif && adapted.frame_rate < 8)
        adapted = {format_cif, adapted.frame_rate * 4};
    // Where the swap above took place, 704x576 at 7 has become 352x288 at 28: a quarter of the
    // area at four times the rate, so as many pixels a second.
    const Picture channel = picture_of(adapted);

    Bought choice{channel};
    if (wanted.clarity_fluency) {
        const bool keeps_20_frames = info.policy_of_20_frames && info.is_main_video && channel.frame_rate < 20;
        choice = keeps_20_frames ? within_channel(info, channel) : plain(info);
    }
    const uint32_t stated = wanted.max_frame_size * pixels_of_macroblock;
    const uint32_t largest = std::max(stated, largest_of_level(wanted.level));
    const auto area = [](const Picture& picture) { return picture.width * picture.height; };
    // Without a stated size nothing fits. Unless the policy of 20 frames holds, the table is then
    // searched for a row no larger than the channel, even if the picture so far is the channel's
    // own.
    const auto fits = [&](const Picture& picture) { return stated && area(picture) <= stated; };
    if (!info.policy_of_20_frames && !fits(choice.picture))
        choice = step_down(info, [&](const Picture& picture) {
            return area(picture) <= largest && (fits(picture) || !is_larger(picture, channel));
        });

    *max_bit_rate = std::max(*max_bit_rate, choice.max_bit_rate);
    // plain() doesn't look at the channel, so its choice is held to it here.
    if (info.policy_of_20_frames && is_larger(choice.picture, channel)) return channel;
    // The smallest that a table has may still be too large.
    if (area(choice.picture) > largest) return {channel.width, channel.height, choice.picture.frame_rate};
    return choice.picture;
}

bool next_speed_step(uint32_t level, uint32_t profile, uint32_t frame_rate, uint32_t bandwidth,
                     const SpeedTables& tables, Picture* picture) {
    if (profile != h264_baseline && profile != h264_high) return false;
    Picture channel = size_of_format(h264_format_of_level(level));
    channel.frame_rate = frame_rate;

    constexpr uint32_t smallest = 1024 * 576;  // nothing is stepped below it
    const uint32_t pixels = channel.width * channel.height;
    // The answer is true but *picture isn't written, so what the caller had in it stands.
    if (pixels < smallest) return true;
    // 1280x1024 takes the 1080p tables too: 1310720 pixels against 921600.
    const bool is_1080p = pixels > 1280 * 720;
    const VideoParamRows& rows = tables[(profile == h264_high ? 2 : 0) + is_1080p];
    const CALL_S_CFG_VIDEO_PARAM* row = row_for(&rows, bandwidth);
    const Picture step = row ? bought_by(*row).picture : least_bought(15).picture;
    *picture = is_larger(step, channel) ? channel : step;
    return true;
}

}  // namespace zan
