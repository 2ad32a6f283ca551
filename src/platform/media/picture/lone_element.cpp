/*
 * Runs a GStreamer element without a pipeline: run() pushes a buffer into its sink pad, and what
 * leaves its src pad reaches take(), which hands it to the taker of that run. The constructor
 * links two pads of its own around the element and prepares the stream, so that run() has only
 * data to push.
 */
#include "platform/media/picture/lone_element.h"

namespace zan::media {

namespace {

void link(GstPad* own, GstElement* element, const char* name) {
    GstPad* its = element ? gst_element_get_static_pad(element, name) : nullptr;
    gst_pad_set_active(own, TRUE);
    if (!its) return;
    if (GST_PAD_IS_SRC(own))
        gst_pad_link(own, its);
    else
        gst_pad_link(its, own);
    gst_object_unref(its);
}

}  // namespace

LoneElement::LoneElement(const std::string& description, GstCaps* form)
    : element_(gst_parse_launch(description.c_str(), nullptr)),
      in_(gst_pad_new("in", GST_PAD_SRC)),
      out_(gst_pad_new("out", GST_PAD_SINK)) {
    if (element_) gst_object_ref_sink(element_);
    gst_pad_set_element_private(out_, this);
    gst_pad_set_chain_function(out_, take);
    link(in_, element_, "sink");
    link(out_, element_, "src");
    if (element_) gst_element_set_state(element_, GST_STATE_PLAYING);

    GstSegment segment;
    gst_segment_init(&segment, GST_FORMAT_TIME);
    // GStreamer wants stream start, caps and segment in this order before the first buffer.
    tell(gst_event_new_stream_start("pictures"));
    tell(gst_event_new_caps(form));
    tell(gst_event_new_segment(&segment));
    // The caller's reference to form ends here; the event holds its own.
    gst_caps_unref(form);
}

LoneElement::~LoneElement() {
    if (element_) {
        // An element must be in the NULL state before its last reference goes.
        gst_element_set_state(element_, GST_STATE_NULL);
        gst_object_unref(element_);
    }
    for (GstPad* pad : {in_, out_}) {
        gst_pad_set_active(pad, FALSE);
        gst_object_unref(pad);
    }
}

bool LoneElement::run(GstBuffer* buffer, const Taker& taker) {
    taker_ = &taker;
    // The push takes over the buffer, even when it fails.
    const GstFlowReturn result = gst_pad_push(in_, buffer);
    taker_ = nullptr;
    return result == GST_FLOW_OK;
}

void LoneElement::tell(GstEvent* event) { gst_pad_push_event(in_, event); }

bool LoneElement::is_installed(const std::string& name) {
    GstElementFactory* factory = gst_element_factory_find(name.c_str());
    if (factory) gst_object_unref(factory);
    return factory;
}

GstFlowReturn LoneElement::take(GstPad* pad, GstObject*, GstBuffer* made) {
    const auto* self = static_cast<LoneElement*>(gst_pad_get_element_private(pad));
    GstCaps* form = gst_pad_get_current_caps(pad);
    // What comes out while no run() is under way is dropped. Both arguments are only lent, so a
    // taker that keeps them needs references of its own.
    if (self->taker_) (*self->taker_)(made, form);
    if (form) gst_caps_unref(form);
    gst_buffer_unref(made);
    return GST_FLOW_OK;
}

}  // namespace zan::media
