#include "platform/media/picture/window.h"

#include <gst/video/videooverlay.h>

#include "common/log.h"
#include "platform/media/picture/window_errors.h"

namespace zan::media {

std::unique_ptr<Window> Window::open(const Look& look) {
    survive_vanished_windows();
    std::unique_ptr<Window> window(new Window(look));
    window->pipeline_ = Pipeline::make(
        "appsrc name=in is-live=true format=time max-bytes=0 max-buffers=1 leaky-type=downstream ! "
        "videoflip name=turn ! videoflip name=mirror ! aspectratiocrop name=crop ! videoconvert ! videoscale ! "
        "ximagesink name=window sync=false async=false",
        {});
    if (!window->pipeline_) return nullptr;
    window->pipeline_->set("turn", "video-direction", look.quarter_turns % 4);
    constexpr int left_for_right = 4;
    if (look.is_mirrored) window->pipeline_->set("mirror", "video-direction", left_for_right);
    window->sink_.reset(gst_bin_get_by_name(GST_BIN(window->pipeline_->element()), "window"));
    gst_video_overlay_set_window_handle(GST_VIDEO_OVERLAY(window->sink_.get()), look.handle);
    if (!window->pipeline_->start()) return nullptr;
    return window;
}

void Window::show(const Picture& picture) {
    if (look_.is_filled && ++shown_ % pictures_between_looks == 1) crop();
    pipeline_->put(picture.sample());
}

// The sink prefers pictures that are as large as its window: what doesn't fit into that shape is cut off.
void Window::crop() {
    GstPad* pad = gst_element_get_static_pad(sink_.get(), "sink");
    GstCaps* caps = gst_pad_query_caps(pad, nullptr);
    gst_object_unref(pad);
    int width = 0, height = 0;
    const GstStructure* first = gst_caps_is_empty(caps) ? nullptr : gst_caps_get_structure(caps, 0);
    if (first && gst_structure_get_int(first, "width", &width) && gst_structure_get_int(first, "height", &height) &&
        (width != width_ || height != height_)) {
        width_ = width, height_ = height;
        GstElement* crop = gst_bin_get_by_name(GST_BIN(pipeline_->element()), "crop");
        g_object_set(crop, "aspect-ratio", width, height, nullptr);
        gst_object_unref(crop);
    }
    gst_caps_unref(caps);
}

}  // namespace zan::media
