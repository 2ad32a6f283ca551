/*
 * Makes I420 pictures smaller by halving width and height as often as asked. halvings() finds how
 * often that can be done without falling below the wanted size, and halved() does it step by step,
 * each step with a new buffer that carries over the time.
 */
#include "platform/media/picture/halving.h"

namespace zan::media {

namespace {

struct Plane {
    uint8_t* at;
    size_t stride;
};

Plane plane_of(const GstVideoFrame& frame, guint plane) {
    return {static_cast<uint8_t*>(GST_VIDEO_FRAME_PLANE_DATA(&frame, plane)),
            static_cast<size_t>(GST_VIDEO_FRAME_PLANE_STRIDE(&frame, plane))};
}

// `width` and `height` are those of the smaller plane. Each pixel is the mean of four, and the 2
// rounds it: 10, 10, 11, 11 give 44 / 4 = 11.
void halve(Plane from, Plane to, size_t width, size_t height) {
    for (size_t line = 0; line < height; ++line) {
        const uint8_t *upper = from.at + 2 * line * from.stride, *lower = upper + from.stride;
        uint8_t* const out = to.at + line * to.stride;
        for (size_t x = 0; x < width; ++x)
            out[x] = static_cast<uint8_t>((upper[2 * x] + upper[2 * x + 1] + lower[2 * x] + lower[2 * x + 1] + 2) / 4);
    }
}

GstBuffer* halved(GstBuffer* picture, const GstVideoInfo& form, const GstVideoInfo& half) {
    GstVideoFrame from, to;
    GstBuffer* made = gst_buffer_new_allocate(nullptr, GST_VIDEO_INFO_SIZE(&half), nullptr);
    GST_BUFFER_PTS(made) = GST_BUFFER_PTS(picture);
    if (!gst_video_frame_map(&from, &form, picture, GST_MAP_READ)) return made;
    if (gst_video_frame_map(&to, &half, made, GST_MAP_WRITE)) {
        for (guint plane = 0; plane < GST_VIDEO_INFO_N_PLANES(&half); ++plane)
            halve(plane_of(from, plane), plane_of(to, plane),
                  static_cast<size_t>(GST_VIDEO_FRAME_COMP_WIDTH(&to, plane)),
                  static_cast<size_t>(GST_VIDEO_FRAME_COMP_HEIGHT(&to, plane)));
        gst_video_frame_unmap(&to);
    }
    gst_video_frame_unmap(&from);
    return made;
}

}  // namespace

uint32_t halvings(PictureSize size, PictureSize wanted) {
    constexpr uint32_t step = 4;  // colours have half the width and height already
    uint32_t count = 0;
    // 1280x720 with 320x180 wanted gives 2. Both sides must divide by 4, so that the half is still
    // even and its colours can be halved again: 1284 becomes 642, and there it ends.
    while (wanted && size.width >= 2 * wanted.width && size.height >= 2 * wanted.height && size.width % step == 0 &&
           size.height % step == 0) {
        size = {size.width / 2, size.height / 2};
        ++count;
    }
    return count;
}

GstBuffer* halved(GstBuffer* picture, GstVideoInfo form, uint32_t times) {
    // Each round gives back a reference to the picture it started from; this one keeps the
    // caller's own untouched. With 0 times the same buffer comes back, so the caller must release
    // the result in either case.
    gst_buffer_ref(picture);
    for (; times > 0; --times) {
        GstVideoInfo half;
        gst_video_info_set_format(&half, GST_VIDEO_FORMAT_I420, static_cast<guint>(form.width / 2),
                                  static_cast<guint>(form.height / 2));
        GstBuffer* made = halved(picture, form, half);
        gst_buffer_unref(picture);
        picture = made;
        form = half;
    }
    return picture;
}

}  // namespace zan::media
