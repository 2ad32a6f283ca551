// How large the standard pictures are.

#include <iterator>

#include "platform/media/media_api.h"

namespace zan::media {

namespace {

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

Result get_h263_size(uint32_t format, uint32_t* width, uint32_t* height) {
    if (format >= std::size(sizes) || !width || !height) return bad_parameter;
    *width = sizes[format].width;
    *height = sizes[format].height;
    return done;
}

}  // namespace zan::media
