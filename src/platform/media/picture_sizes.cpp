// What the levels of H.264 allow (ITU-T H.264, table A-1) and how large the standard pictures are.

#include <algorithm>
#include <iterator>

#include "platform/media/media_api.h"

namespace zan {

using namespace media;

namespace {

struct Level {
    uint32_t level;  // level_idc
    uint32_t max_mbps;
    uint32_t max_fs;
    uint32_t width, height;  // the largest usual picture
};

constexpr Level levels[] = {
    {10, 1485, 99, 176, 144},       {11, 3000, 396, 352, 288},       {12, 6000, 396, 352, 288},
    {13, 11880, 396, 352, 288},     {20, 11880, 396, 352, 288},      {21, 19800, 792, 352, 576},
    {22, 20250, 1620, 720, 576},    {30, 40500, 1620, 720, 576},     {31, 108000, 3600, 1280, 720},
    {32, 216000, 5120, 1280, 1024}, {40, 245760, 8192, 1920, 1080},  {41, 245760, 8192, 1920, 1080},
    {42, 522240, 8704, 1920, 1088}, {50, 589824, 22080, 2560, 1920}, {51, 983040, 36864, 4096, 2304},
};

const Level* find(uint32_t level) {
    const auto found = std::ranges::find(levels, level, &Level::level);
    return found == std::end(levels) ? nullptr : found;
}

struct Size {
    uint32_t width, height;
};

// In the order of the video formats in capabilities
constexpr Size sizes[] = {
    {0, 0},     {0, 0},      {0, 0},       {0, 0},     {0, 0},     {352, 240}, {704, 480}, {640, 480},
    {800, 600}, {1024, 768}, {1408, 1152}, {704, 576}, {352, 288}, {352, 288}, {352, 288}, {176, 144},
    {176, 144}, {176, 144},  {128, 96},    {0, 0},     {0, 0},     {0, 0},
};

}  // namespace

uint32_t MEDIA_GetH263Pixel(uint32_t format, uint32_t* width, uint32_t* height) {
    if (format >= std::size(sizes) || !width || !height) return bad_parameter;
    *width = sizes[format].width;
    *height = sizes[format].height;
    return done;
}

uint32_t MEDIA_GetH264PixByLevel(uint32_t level, uint32_t* max_width, uint32_t* max_height) {
    const Level* found = find(level);
    if (!found || !max_width || !max_height) return bad_parameter;
    *max_width = found->width;
    *max_height = found->height;
    return done;
}

uint32_t MEDIA_GetH264LevelByParam(uint32_t level, uint32_t max_fs) {
    const Level* found = find(level);
    if (!found || max_fs <= found->max_fs) return level;
    for (const Level& higher : levels)
        if (higher.level > level && higher.max_fs <= max_fs) level = higher.level;
    return level;
}

uint32_t MEDIA_CalcH264FrameRate(uint32_t max_mbps, uint32_t max_fs) { return max_fs ? max_mbps / max_fs : 0; }

uint32_t MEDIA_GetH264ParamByLevel(uint32_t level, H264Params* params) {
    const Level* found = find(level);
    if (!found || !params) return bad_parameter;
    *params = {found->max_mbps, found->max_fs, found->max_mbps / found->max_fs};
    return done;
}

uint32_t MEDIA_GetH264ParamByFrameRate(uint32_t level, uint32_t frame_rate, H264Params* params) {
    const Level* found = find(level);
    if (!found || !params || frame_rate > 300) return bad_parameter;
    *params = {found->max_fs * frame_rate, found->max_fs, frame_rate};
    return done;
}

}  // namespace zan
