/*
 * Draws pictures in a client's window, or in an inner window where there is one, through a
 * pipeline that ends in an X11 sink. open() sets turn, mirror and target before it starts the
 * pipeline. From then on show() feeds it, and a probe ahead of the cropping runs fit() to keep up
 * with the window's size.
 */
#include "platform/media/picture/window.h"

#include "platform/media/picture/window_errors.h"

namespace zan::media {

std::unique_ptr<Window> Window::open(const Look& look) {
    survive_vanished_windows();
    std::unique_ptr<Window> window(new Window(look));
    // The source holds one picture and drops the older one when the next comes, so a slow display
    // costs pictures but builds up no delay.
    window->pipeline_ = Pipeline::make(
        "appsrc name=in is-live=true format=time max-bytes=0 max-buffers=1 leaky-type=downstream ! "
        "videoflip name=turn ! videoflip name=mirror ! aspectratiocrop name=crop ! videoconvert ! videoscale ! "
        "ximagesink name=window sync=false async=false",
        {});
    if (!window->pipeline_) return nullptr;
    // The values 0 to 3 of this property are clockwise quarter turns, so 5 turns become 1. The
    // mirror comes after it and so swaps left and right as the user sees them.
    window->pipeline_->set("turn", "video-direction", look.quarter_turns % 4);
    constexpr int left_for_right = 4;
    if (look.is_mirrored) window->pipeline_->set("mirror", "video-direction", left_for_right);
    // Has to come before the start: a sink that was given no window opens one of its own.
    window->draw_in(look.handle);
    if (look.is_filled || window->inner_) window->follow_size(look.handle);
    if (!window->pipeline_->start()) return nullptr;
    return window;
}

void Window::draw_in(uint32_t handle) {
    GstElement* sink = gst_bin_get_by_name(GST_BIN(pipeline_->element()), "window");
    canvas_ = GST_VIDEO_OVERLAY(sink);
    // Keys and the mouse are the client's: a window inside its own would keep them from it.
    if (inner_) gst_video_overlay_handle_events(canvas_, FALSE);
    gst_video_overlay_set_window_handle(canvas_, inner_ ? inner_->handle() : handle);
    // The lookup gave us a reference of our own. `canvas_` stays valid without it, as the pipeline
    // holds the sink.
    gst_object_unref(sink);
}

void Window::follow_size(uint32_t handle) {
    size_.emplace(handle);
    GstElement* element = gst_bin_get_by_name(GST_BIN(pipeline_->element()), "crop");
    GstPad* pad = gst_element_get_static_pad(element, "sink");
    const auto before_each_picture = [](GstPad* pad, GstPadProbeInfo*, gpointer self) {
        static_cast<Window*>(self)->fit(GST_ELEMENT(GST_PAD_PARENT(pad)));
        return GST_PAD_PROBE_OK;
    };
    gst_pad_add_probe(pad, GST_PAD_PROBE_TYPE_BUFFER, before_each_picture, this, nullptr);
    gst_object_unref(pad);
    gst_object_unref(element);
}

void Window::fit(GstElement* crop) {
    constexpr uint32_t pictures_between_looks = 10;
    // Asking for the size may mean waiting for the display, so it is done for the first picture
    // and then for every tenth.
    if (shown_++ % pictures_between_looks != 0) return;
    const PictureSize size = size_->now();
    // An empty size means that the window is gone or couldn't be asked; what was fitted last
    // stays.
    if (!size || size == fitted_) return;
    fitted_ = size;
    // What doesn't fit into the window's shape is cut off.
    if (is_filled_)
        g_object_set(crop, "aspect-ratio", static_cast<int>(size.width), static_cast<int>(size.height), nullptr);
    if (!inner_) return;
    inner_->resize(size);
    // Draws the last picture again in the new size, without waiting for the next one.
    gst_video_overlay_expose(canvas_);
}

}  // namespace zan::media
