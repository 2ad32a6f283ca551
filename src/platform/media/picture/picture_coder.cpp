/*
 * Hands each picture to the codec's own follow() and code(), in the form that was set last and in
 * the picture's real size.
 */
#include "platform/media/picture/picture_coder.h"

namespace zan::media {

void PictureCoder::set(const PictureForm& form) {
    const std::lock_guard lock(mutex_);
    wanted_ = form;
}

void PictureCoder::code(GstSample* picture, const PayloadTaker& taker) {
    GstVideoInfo info;
    GstVideoFrame frame;
    if (!gst_video_info_from_caps(&info, gst_sample_get_caps(picture))) return;
    PictureForm form;
    {
        const std::lock_guard lock(mutex_);
        form = wanted_;
    }
    form.size = {static_cast<uint32_t>(info.width), static_cast<uint32_t>(info.height)};
    if (!follow(form) || !gst_video_frame_map(&frame, &info, gst_sample_get_buffer(picture), GST_MAP_READ)) return;
    // Cleared only once form and mapping have worked: a request outlives a picture that was
    // skipped.
    code(frame, wants_key_frame_.exchange(false), taker);
    gst_video_frame_unmap(&frame);
}

}  // namespace zan::media
