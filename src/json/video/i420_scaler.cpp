/*
 * Scales a picture whose planes lie one after another: full-size brightness, then two planes of
 * half the width and height. scale_i420 works out where each plane starts and has scale_plane pick
 * one source pixel for each destination pixel, without blending. The caller provides a destination
 * of at least to.bytes().
 */
#include "json/video/i420_scaler.h"

namespace zan {

namespace {

// Positions in 1/65536 pixels.
uint32_t step(uint32_t from, uint32_t to) { return to > 1 ? ((from - 1) << 16) / (to - 1) : 0; }

void scale_plane(const uint8_t* source, PictureSize from, uint8_t* destination, PictureSize to) {
    const uint32_t x_step = step(from.width, to.width), y_step = step(from.height, to.height);
    for (uint32_t y = 0; y < to.height; ++y) {
        // Rows are rounded down, while columns below go to the nearest pixel.
        const uint8_t* row = source + (y * y_step >> 16) * from.width;
        // From 4 pixels to 2 the step is 3 << 16, so pixels 0 and 3 are taken: first and last are
        // kept.
        for (uint32_t x = 0, position = 0; x < to.width; ++x, position += x_step) {
            const uint32_t nearest = (position >> 16) + ((position & 0xFFFF) >= 0x8000);
            *destination++ = row[nearest < from.width ? nearest : from.width - 1];
        }
    }
}

}  // namespace

void scale_i420(const uint8_t* source, PictureSize from, uint8_t* destination, PictureSize to) {
    const PictureSize half_from{from.width / 2, from.height / 2}, half_to{to.width / 2, to.height / 2};
    const uint32_t luma_from = from.width * from.height, luma_to = to.width * to.height;
    scale_plane(source, from, destination, to);
    scale_plane(source + luma_from, half_from, destination + luma_to, half_to);
    // A small plane has a quarter of the luma bytes if width and height are even. For 16 x 8 the
    // planes start at 0, 128 and 160.
    scale_plane(source + luma_from * 5 / 4, half_from, destination + luma_to * 5 / 4, half_to);
}

}  // namespace zan
