// The picture sizes that settings and far ends name by number, and the H.264 levels they need.

#include <algorithm>

#include "adapters/media/media_adapter.h"
#include "common/h264_levels.h"

namespace zan::engine {

namespace {

constexpr uint32_t pixels_of_macroblock = 256;

struct VideoFormat {
    uint32_t width;
    uint32_t height;
};
constexpr VideoFormat formats[] = {
    {0, 0},        // 0
    {128, 96},     // 1 SQIF
    {176, 144},    // 2 QCIF
    {352, 288},    // 3 CIF
    {704, 576},    // 4 4CIF
    {1408, 1152},  // 5 16CIF
    {160, 120},    // 6 QQVGA
    {320, 240},    // 7 QVGA
    {640, 480},    // 8 VGA
    {1280, 720},   // 9 720P
    {1280, 960},   // 10 4VGA
    {1920, 1088},  // 11 1080P
    {2560, 1920},  // 12 16VGA
    {320, 240},    // 13 240P
    {480, 360},    // 14 360P
    {640, 480},    // 15 480P
    {1920, 1080},  // 16 1080P
    {160, 96},     // 17
    {320, 180},    // 18
    {640, 368},    // 19
    {480, 270},    // 20
    {800, 450},    // 21
    {512, 288},    // 22
    {768, 432},    // 23
    {960, 544},    // 24
};

constexpr uint16_t usual_level = 31;

constexpr uint32_t frame_size_of(const VideoFormat& format) {
    return format.width * format.height / pixels_of_macroblock;
}

}  // namespace

static const VideoFormat* find_video_format(uint32_t format) {
    return format > 0 && format < std::size(formats) ? &formats[format] : nullptr;
}

uint16_t h264_level_of_format(uint32_t format, uint32_t frame_rate, uint32_t* frame_size) {
    const VideoFormat* picture = find_video_format(format);
    if (!picture || !frame_size) return usual_level;
    *frame_size = frame_size_of(*picture);
    const uint64_t rate = uint64_t{*frame_size} * frame_rate;
    const auto* const level = std::ranges::find_if(h264_levels, [&](const H264Level& one) { return one.rate >= rate; });
    return level == std::end(h264_levels) ? usual_level : level->number;
}

void fit_picture_to_far_end(media::VideoParams* video) {
    if (!video || !video->custom_max_fs) return;
    const VideoFormat* best = &formats[1];  // the smallest, when none fits
    for (const VideoFormat& format : formats) {
        const uint32_t size = frame_size_of(format);
        if (size > 0 && size <= video->max_fs && size >= frame_size_of(*best)) best = &format;
    }
    video->frame_width = best->width;
    video->frame_height = best->height;
}

}  // namespace zan::engine
