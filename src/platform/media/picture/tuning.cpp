/*
 * Makes a changed copy of an I420 picture: first its middle is enlarged, or all of it copied, then
 * a table changes the brightness of that copy in place. The given picture is only read. It comes
 * back itself when the tuning is the default one, the format is another or its memory can't be
 * mapped.
 */
#include "platform/media/picture/tuning.h"

#include <gst/video/video.h>

#include <algorithm>
#include <array>
#include <cmath>

namespace zan::media {

namespace {

constexpr CameraTuning usual;

// The middle of the picture, as large as all of it.
void come_near(const GstVideoFrame& from, GstVideoFrame& to, uint32_t zoom) {
    // Zoom is a percentage: at 150, a length of 640 leaves a part of 426, and the edge before it
    // is 214 / 2 = 107, made 106. Both are even, so that the halved colour planes are cut at the
    // same place.
    const auto part = [zoom](int length) { return length * 100 / static_cast<int>(zoom) & ~1; };
    const auto edge = [&](int length) { return (length - part(length)) / 2 & ~1; };
    const int width = GST_VIDEO_FRAME_WIDTH(&from), height = GST_VIDEO_FRAME_HEIGHT(&from);
    GstStructure* how = gst_structure_new(
        "near", GST_VIDEO_CONVERTER_OPT_SRC_X, G_TYPE_INT, edge(width), GST_VIDEO_CONVERTER_OPT_SRC_Y, G_TYPE_INT,
        edge(height), GST_VIDEO_CONVERTER_OPT_SRC_WIDTH, G_TYPE_INT, part(width), GST_VIDEO_CONVERTER_OPT_SRC_HEIGHT,
        G_TYPE_INT, part(height), GST_VIDEO_CONVERTER_OPT_RESAMPLER_METHOD, GST_TYPE_VIDEO_RESAMPLER_METHOD,
        GST_VIDEO_RESAMPLER_METHOD_LINEAR, nullptr);
    GstVideoConverter* converter = gst_video_converter_new(&from.info, &to.info, how);
    if (!converter) return;
    gst_video_converter_frame(converter, &from, &to);
    gst_video_converter_free(converter);
}

// Contrast leaves a middle grey as it is.
void light(GstVideoFrame& picture, const CameraTuning& tuning) {
    constexpr double black = 16, white = 235, grey = 126, most = 110;
    // Each 50 steps double or halve the contrast: 50 above the usual gives a factor of 2, 50 below
    // gives 0.5.
    const double factor = std::exp2((tuning.contrast - usual.contrast) / 50.0);
    // Added after the contrast, so that doesn't multiply it: 25 steps above the usual are 55
    // levels more.
    const double more = most * (tuning.brightness - usual.brightness) / 50.0;
    std::array<uint8_t, 256> becomes;
    // One entry for each possible byte, so the arithmetic is done 256 times and not for each
    // pixel. With a factor of 2 and nothing added, 126 stays, 180 becomes 234, and 200 would be
    // 274 but is held at 235.
    for (size_t is = 0; is < becomes.size(); ++is)
        becomes[is] = static_cast<uint8_t>(
            std::lround(std::clamp((static_cast<double>(is) - grey) * factor + grey + more, black, white)));
    // Plane 0 of I420 holds the brightness alone, so colours stay as they are. Lines are a stride
    // apart, which may be more than the width.
    auto* line = static_cast<uint8_t*>(GST_VIDEO_FRAME_PLANE_DATA(&picture, 0));
    for (int y = 0; y < GST_VIDEO_FRAME_HEIGHT(&picture); ++y, line += GST_VIDEO_FRAME_PLANE_STRIDE(&picture, 0))
        std::transform(line, line + GST_VIDEO_FRAME_WIDTH(&picture), line, [&](uint8_t is) { return becomes[is]; });
}

}  // namespace

Picture tuned(const Picture& picture, const CameraTuning& tuning) {
    GstVideoInfo form;
    GstVideoFrame from, to;
    GstBuffer* const given = gst_sample_get_buffer(picture.sample());
    GstCaps* const caps = gst_sample_get_caps(picture.sample());
    if (tuning == usual || !gst_video_info_from_caps(&form, caps) ||
        GST_VIDEO_INFO_FORMAT(&form) != GST_VIDEO_FORMAT_I420 ||
        !gst_video_frame_map(&from, &form, given, GST_MAP_READ))
        return picture;
    GstBuffer* made = gst_buffer_new_allocate(nullptr, GST_VIDEO_INFO_SIZE(&form), nullptr);
    GST_BUFFER_PTS(made) = GST_BUFFER_PTS(given);
    // For reading as well, since light() starts from what was just written here.
    if (gst_video_frame_map(&to, &form, made, GST_MAP_READWRITE)) {
        if (tuning.zoom == usual.zoom)
            gst_video_frame_copy(&to, &from);
        else
            come_near(from, to, tuning.zoom);
        light(to, tuning);
        gst_video_frame_unmap(&to);
    }
    gst_video_frame_unmap(&from);
    // Size and format are the same as before, so the old caps still describe the new buffer. The
    // sample takes a reference of its own to it, and ours is given back below.
    GstSample* sample = gst_sample_new(made, caps, nullptr, nullptr);
    const Picture result(sample);
    gst_sample_unref(sample);
    gst_buffer_unref(made);
    return result;
}

}  // namespace zan::media
