// Makes a picture smaller: the nearest pixel, plane by plane.
#pragma once

#include <cstdint>

namespace zan {

struct PictureSize {
    uint32_t width = 0, height = 0;
    bool operator==(const PictureSize&) const = default;
    uint32_t bytes() const { return width * height * 3 / 2; }
};

void scale_i420(const uint8_t* source, PictureSize from, uint8_t* destination, PictureSize to);

}  // namespace zan
