/*
 * Shrinks a picture and enlarges it again to its former size, so that fine detail is lost on the
 * way. Both steps go through scaled(), which also hands on the time: from the picture to the small
 * copy, and from there to the result.
 */
#include "platform/media/picture/softening.h"

#include <algorithm>

namespace zan::media {

namespace {

GstBuffer* scaled(const GstVideoFrame& picture, const GstVideoInfo& form) {
    GstBuffer* made = gst_buffer_new_allocate(nullptr, GST_VIDEO_INFO_SIZE(&form), nullptr);
    GST_BUFFER_PTS(made) = GST_BUFFER_PTS(picture.buffer);
    GstVideoFrame to;
    if (!gst_video_frame_map(&to, &form, made, GST_MAP_WRITE)) return made;
    GstStructure* how = gst_structure_new("soft", GST_VIDEO_CONVERTER_OPT_RESAMPLER_METHOD,
                                          GST_TYPE_VIDEO_RESAMPLER_METHOD, GST_VIDEO_RESAMPLER_METHOD_LINEAR, nullptr);
    // The converter takes over `how`, so it isn't freed here.
    if (GstVideoConverter* converter = gst_video_converter_new(&picture.info, &form, how)) {
        gst_video_converter_frame(converter, &picture, &to);
        gst_video_converter_free(converter);
    }
    gst_video_frame_unmap(&to);
    return made;
}

}  // namespace

GstBuffer* softened(const GstVideoFrame& picture, int pixels) {
    // Even, as I420 halves its colour planes, and never below 2: with 8 pixels as one, 90 becomes
    // 11 and then 10, while 10 becomes 1, then 0, and ends as 2.
    const auto length = [pixels](int whole) { return static_cast<guint>(std::max(whole / pixels & ~1, 2)); };
    GstVideoInfo small;
    gst_video_info_set_format(&small, GST_VIDEO_FORMAT_I420, length(GST_VIDEO_FRAME_WIDTH(&picture)),
                              length(GST_VIDEO_FRAME_HEIGHT(&picture)));
    small.fps_n = picture.info.fps_n, small.fps_d = picture.info.fps_d;  // else nothing is scaled
    GstBuffer* part = scaled(picture, small);
    GstVideoFrame of_part;
    if (!gst_video_frame_map(&of_part, &small, part, GST_MAP_READ)) return part;
    GstBuffer* made = scaled(of_part, picture.info);
    // The small copy has to stay mapped until the second scaling has read it.
    gst_video_frame_unmap(&of_part);
    gst_buffer_unref(part);
    return made;
}

}  // namespace zan::media
