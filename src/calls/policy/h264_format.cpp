// The picture that belongs to an H.264 level.

#include "calls/policy/video_policy.h"

namespace zan {

namespace {

// Indexed by H264Format, so the order has to follow that enum; the frame rates stay 0.
constexpr Picture sizes[] = {{176, 144}, {352, 288},  {704, 288},  {640, 360},   {640, 480},
                             {704, 576}, {1024, 576}, {1280, 720}, {1280, 1024}, {1920, 1080}};

}  // namespace

bool is_larger(const Picture& one, const Picture& other) {
    // A picture without a frame rate counts as nothing, so it is never larger than another.
    return one.width * one.height * one.frame_rate > other.width * other.height * other.frame_rate;
}

H264Format h264_format_of_level(uint32_t level) {
    // Sizes that no level names have codes of their own.
    if (level == 200) return format_640x360;
    if (level == 201) return format_vga;
    if (level == 301) return format_1024x576;

    if (level <= 10) return format_qcif;
    if (level <= 20) return format_cif;
    if (level == 21) return format_2cif;
    if (level <= 30) return format_4cif;
    if (level == 31) return format_720p;
    if (level == 32) return format_1280x1024;
    // Any other number above 52 falls back to 352x288, which is why 200, 201 and 301 are picked
    // out first.
    constexpr uint32_t highest = 52;
    return level <= highest ? format_1080p : format_cif;
}

Picture size_of_format(uint32_t format) { return sizes[format < std::size(sizes) ? format : format_cif]; }

uint32_t camera_frame_rate(uint32_t frame_rate) {
    if (frame_rate >= 58) return 60;
    struct Range {
        uint32_t from, to, rate;
    };
    // Rates near a camera's own are pulled to it, 24 to 25 and 29 to 30, while those in the gaps
    // stay, such as 20 or 35.
    for (const Range& range : {Range{23, 27, 25}, {28, 32, 30}, {38, 42, 40}, {48, 52, 50}})
        if (frame_rate >= range.from && frame_rate <= range.to) return range.rate;
    return frame_rate;
}

}  // namespace zan
