// Which picture a stream gets: by the H.264 level, the bandwidth and whether clarity or fluency matters more.
//
// Sizes in pixels, rates in pictures a second and kbit/s, levels as level_idc.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "common/h264_levels.h"
#include "config/video_policy_tables.h"
#include "zan_call/media_records.h"

namespace zan {

struct Picture {
    uint32_t width = 0;
    uint32_t height = 0;
    uint32_t frame_rate = 0;

    bool operator==(const Picture&) const = default;
};

// By width x height x frame rate.
bool is_larger(const Picture& one, const Picture& other);

// ---- H.264 levels

enum H264Format : uint32_t {
    format_qcif,
    format_cif,
    format_2cif,
    format_640x360,
    format_vga,
    format_4cif,
    format_1024x576,
    format_720p,
    format_1280x1024,
    format_1080p,
};
H264Format h264_format_of_level(uint32_t level);
Picture size_of_format(uint32_t format);          // without a frame rate
uint32_t camera_frame_rate(uint32_t frame_rate);  // to one that cameras have

// ---- What a channel shows

struct BandwidthPolicy {
    uint32_t channel_rate = 0;
    uint32_t h264_profile = h264_baseline;
    bool high_as_baseline = false;
    bool is_main_video = true;
    bool clarity = false;  // else fluency
    bool low_level = false;
    bool policy_of_20_frames = false;
    const ClarityFluencyTables* tables = nullptr;
};

struct VideoChannelPolicy {
    uint32_t level = 31;
    uint32_t frame_rate = 30;
    bool adapt_frame_rate = false;
    bool clarity_fluency = false;                   // the bandwidth chooses freely, not only what the level allows
    const BandwidthPolicy* by_bandwidth = nullptr;  // null: only the level decides
    uint16_t max_frame_size = 0;                    // that the far end takes beyond its level, in macroblocks
};
// The maximum bit rate only rises.
Picture choose_h264_picture(const VideoChannelPolicy& channel, uint32_t* max_bit_rate);

// One step of the tables for a network that got better or worse; false: there is no table for the profile.
bool next_speed_step(uint32_t level, uint32_t profile, uint32_t frame_rate, uint32_t bandwidth,
                     const SpeedTables& tables, Picture* picture);

// ---- Presentations: a switch for each of twelve sizes, the lowest first

using PresentationFormats = std::array<uint32_t, 12>;
PresentationFormats presentation_formats(std::string_view remote_product, bool is_h323, bool upgrade,
                                         uint32_t call_class, uint32_t level, bool only_cif);
PresentationFormats h263_presentation_formats(const CALL_S_USER_CAP_SET& negotiated, bool only_cif);
// The picture, or the largest size that there is a switch on for. The frame rate stays.
Picture within_formats(const PresentationFormats& formats, const Picture& picture);
// As much of the user's screen as the far end's level shows.
Picture picture_of_screen(const Picture& screen, uint32_t level);

}  // namespace zan
