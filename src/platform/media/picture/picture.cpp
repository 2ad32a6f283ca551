/*
 * Reads a picture's size and bytes out of the sample that holds it. The size comes from the caps
 * alone, without touching the buffer; i420() maps the buffer and copies it.
 */
#include "platform/media/picture/picture.h"

#include <gst/video/video.h>

#include <cstring>

namespace zan::media {

// Steady, so differences never turn negative when the wall clock is set.
std::chrono::nanoseconds picture_clock() { return std::chrono::steady_clock::now().time_since_epoch(); }

PictureSize Picture::size() const {
    GstVideoInfo info;
    if (!gst_video_info_from_caps(&info, gst_sample_get_caps(sample_))) return {};
    return {static_cast<uint32_t>(GST_VIDEO_INFO_WIDTH(&info)), static_cast<uint32_t>(GST_VIDEO_INFO_HEIGHT(&info))};
}

std::vector<uint8_t> Picture::i420() const {
    GstVideoInfo info;
    GstVideoFrame frame;
    // Mapping comes last: whichever check fails, nothing is left to unmap.
    if (!gst_video_info_from_caps(&info, gst_sample_get_caps(sample_)) ||
        GST_VIDEO_INFO_FORMAT(&info) != GST_VIDEO_FORMAT_I420 ||
        !gst_video_frame_map(&frame, &info, gst_sample_get_buffer(sample_), GST_MAP_READ))
        return {};
    std::vector<uint8_t> bytes;
    bytes.reserve(GST_VIDEO_INFO_SIZE(&info));
    for (guint plane = 0; plane < 3; ++plane) {
        const auto width = static_cast<size_t>(GST_VIDEO_FRAME_COMP_WIDTH(&frame, plane));
        const auto* line = static_cast<const uint8_t*>(GST_VIDEO_FRAME_PLANE_DATA(&frame, plane));
        // Lines may be padded: with 3 bytes of width and a stride of 8, 3 are copied and 5
        // skipped.
        for (int i = 0; i < GST_VIDEO_FRAME_COMP_HEIGHT(&frame, plane); ++i) {
            bytes.insert(bytes.end(), line, line + width);
            line += GST_VIDEO_FRAME_PLANE_STRIDE(&frame, plane);
        }
    }
    gst_video_frame_unmap(&frame);
    return bytes;
}

}  // namespace zan::media
