#include "platform/media/picture/window.h"

#include <gst/video/videooverlay.h>

#include "common/log.h"
#include "platform/media/picture/window_errors.h"

namespace zan::media {

std::unique_ptr<Window> Window::open(const Look& look) {
    survive_vanished_windows();
    std::unique_ptr<Window> window(new Window);
    window->pipeline_ = Pipeline::make(
        "appsrc name=in is-live=true format=time max-bytes=0 max-buffers=1 leaky-type=downstream ! "
        "videoflip name=turn ! videoflip name=mirror ! aspectratiocrop name=crop ! videoconvert ! videoscale ! "
        "ximagesink name=window sync=false async=false",
        {});
    if (!window->pipeline_) return nullptr;
    window->pipeline_->set("turn", "video-direction", look.quarter_turns % 4);
    constexpr int left_for_right = 4;
    if (look.is_mirrored) window->pipeline_->set("mirror", "video-direction", left_for_right);
    GstElement* sink = gst_bin_get_by_name(GST_BIN(window->pipeline_->element()), "window");
    gst_video_overlay_set_window_handle(GST_VIDEO_OVERLAY(sink), look.handle);
    gst_object_unref(sink);
    if (look.is_filled) window->fill(look.handle);
    if (!window->pipeline_->start()) return nullptr;
    return window;
}

void Window::fill(uint32_t handle) {
    size_.emplace(handle);
    GstElement* element = gst_bin_get_by_name(GST_BIN(pipeline_->element()), "crop");
    GstPad* pad = gst_element_get_static_pad(element, "sink");
    const auto before_each_picture = [](GstPad* pad, GstPadProbeInfo*, gpointer self) {
        static_cast<Window*>(self)->crop(GST_ELEMENT(GST_PAD_PARENT(pad)));
        return GST_PAD_PROBE_OK;
    };
    gst_pad_add_probe(pad, GST_PAD_PROBE_TYPE_BUFFER, before_each_picture, this, nullptr);
    gst_object_unref(pad);
    gst_object_unref(element);
}

// What doesn't fit into the window's shape is cut off.
void Window::crop(GstElement* element) {
    constexpr uint32_t pictures_between_looks = 10;
    if (shown_++ % pictures_between_looks != 0) return;
    const PictureSize size = size_->now();
    if (!size || size == filled_) return;
    filled_ = size;
    g_object_set(element, "aspect-ratio", static_cast<int>(size.width), static_cast<int>(size.height), nullptr);
}

}  // namespace zan::media
