/*
 * Builds a GStreamer pipeline from a textual description, feeds samples or buffers into its app
 * sources and hands what reaches "out" to the listener. Pictures go in through put() or come from
 * a source inside, run on GStreamer's threads and leave through on_sample(). Errors and ends
 * arrive at on_message(), on whichever thread posts them. The first error sets has_failed_, and
 * from then on both forms of put() discard what they get. A file is finished by end() and then
 * wait_until_written().
 */
#include "platform/media/picture/pipeline.h"

#include <gst/app/gstappsink.h>
#include <gst/app/gstappsrc.h>
#include <gst/video/video.h>

#include "common/log.h"
#include "platform/media/picture/client_function.h"

namespace zan::media {

std::unique_ptr<Pipeline> Pipeline::make(const std::string& elements, Listener listener) {
    GError* error = nullptr;
    // Without this flag a description with a missing element would still give a partly built
    // pipeline.
    GstElement* pipeline = gst_parse_launch_full(elements.c_str(), nullptr, GST_PARSE_FLAG_FATAL_ERRORS, &error);
    if (!pipeline) {
        LOG_ERROR("pictures: %s", error ? error->message : "unknown error");
        g_clear_error(&error);
        return nullptr;
    }
    // A description of a single element gives just that element; it needs a pipeline around it for
    // the bus and the lookups by name.
    if (!GST_IS_PIPELINE(pipeline)) {
        GstElement* single = pipeline;
        pipeline = gst_pipeline_new(nullptr);
        gst_bin_add(GST_BIN(pipeline), single);
    }
    return std::unique_ptr<Pipeline>(new Pipeline(pipeline, std::move(listener)));
}

Pipeline::Pipeline(GstElement* pipeline, Listener listener)
    : pipeline_(pipeline),
      in_(gst_bin_get_by_name(GST_BIN(pipeline), "in")),
      out_(gst_bin_get_by_name(GST_BIN(pipeline), "out")),
      listener_(std::move(listener)) {
    GstBus* bus = gst_element_get_bus(pipeline_);
    // A sync handler needs no main loop, but it runs in the middle of the posting thread's work.
    gst_bus_set_sync_handler(bus, on_message, this, nullptr);
    gst_object_unref(bus);
    if (!out_) return;
    GstAppSinkCallbacks callbacks{};
    callbacks.new_sample = [](GstAppSink* sink, gpointer self) { return on_sample(GST_ELEMENT(sink), self); };
    gst_app_sink_set_callbacks(GST_APP_SINK(out_), &callbacks, this, nullptr);
}

Pipeline::~Pipeline() {
    // This stops the streaming threads and waits for them, so that no sample reaches the object
    // while the rest is taken down. On one of those threads it would wait for itself.
    gst_element_set_state(pipeline_, GST_STATE_NULL);
    GstBus* bus = gst_element_get_bus(pipeline_);
    gst_bus_set_sync_handler(bus, nullptr, nullptr, nullptr);
    gst_object_unref(bus);
    if (in_) gst_object_unref(in_);
    if (out_) gst_object_unref(out_);
    gst_object_unref(pipeline_);
}

// The bin takes the source over. Its state isn't matched to that of the pipeline here, so this
// comes before start().
void Pipeline::begin_with(GstElement* source) {
    if (!source || !gst_bin_add(GST_BIN(pipeline_), source)) return;
    GstElement* begin = gst_bin_get_by_name(GST_BIN(pipeline_), "begin");
    if (!begin || !gst_element_link(source, begin)) LOG_ERROR("pictures: this camera can't be used");
    if (begin) gst_object_unref(begin);
}

void Pipeline::stamp_pictures() {
    // Before anybody else holds the picture: a copy would cost new memory each time.
    const auto stamp = [](GstPad*, GstPadProbeInfo* info, gpointer) {
        // This may give another buffer in place of the old one, so the probe has to be handed the
        // result.
        GstBuffer* buffer = gst_buffer_make_writable(GST_PAD_PROBE_INFO_BUFFER(info));
        GST_BUFFER_PTS(buffer) = GST_BUFFER_DTS(buffer) = static_cast<GstClockTime>(picture_clock().count());
        GST_PAD_PROBE_INFO_DATA(info) = buffer;
        return GST_PAD_PROBE_OK;
    };
    // A film's own time ends with it: what bears a later one would be dropped.
    const auto forget_end = [](GstPad*, GstPadProbeInfo* info, gpointer) {
        GstEvent* event = GST_PAD_PROBE_INFO_EVENT(info);
        if (GST_EVENT_TYPE(event) != GST_EVENT_SEGMENT) return GST_PAD_PROBE_OK;
        GstSegment endless;
        gst_segment_init(&endless, GST_FORMAT_TIME);
        // A film of 10 s may have a segment that stops at 10 s, and a picture stamped 5000 s would
        // lie outside it. The new segment begins at 0 and has no stop.
        GST_PAD_PROBE_INFO_DATA(info) = gst_event_new_segment(&endless);
        gst_event_unref(event);
        return GST_PAD_PROBE_OK;
    };
    GstPad* pad = gst_element_get_static_pad(out_, "sink");
    gst_pad_add_probe(pad, GST_PAD_PROBE_TYPE_BUFFER, stamp, nullptr, nullptr);
    gst_pad_add_probe(pad, GST_PAD_PROBE_TYPE_EVENT_DOWNSTREAM, forget_end, nullptr, nullptr);
    gst_object_unref(pad);
}

uint32_t Pipeline::run(Painter painter, void* pixels, PictureSize size) {
    // Being static, the mutex is shared by all pipelines and by callers who try a painter without
    // one.
    static std::timed_mutex one_at_a_time;
    const ClientFunction turn(one_at_a_time);
    return painter(pixels, &size.width, &size.height);
}

// The painter travels as the probe's user data, as the C callback can't capture anything. The size
// is read from the caps of each picture; when they are missing or the buffer can't be mapped, the
// picture passes as it is.
void Pipeline::paint(Painter painter) {
    const auto draw = [](GstPad* pad, GstPadProbeInfo* info, gpointer function) {
        GstBuffer* buffer = gst_buffer_make_writable(GST_PAD_PROBE_INFO_BUFFER(info));
        GST_PAD_PROBE_INFO_DATA(info) = buffer;
        GstCaps* caps = gst_pad_get_current_caps(pad);
        GstVideoInfo form;
        GstMapInfo map;
        if (caps && gst_video_info_from_caps(&form, caps) && gst_buffer_map(buffer, &map, GST_MAP_WRITE)) {
            run(reinterpret_cast<Painter>(function), map.data,
                {static_cast<uint32_t>(GST_VIDEO_INFO_WIDTH(&form)),
                 static_cast<uint32_t>(GST_VIDEO_INFO_HEIGHT(&form))});
            gst_buffer_unmap(buffer, &map);
        }
        // Unlike a plain unref, this also takes caps that are null.
        gst_caps_replace(&caps, nullptr);
        return GST_PAD_PROBE_OK;
    };
    GstElement* begin = gst_bin_get_by_name(GST_BIN(pipeline_), "begin");
    if (!begin) return;
    GstPad* pad = gst_element_get_static_pad(begin, "src");
    gst_pad_add_probe(pad, GST_PAD_PROBE_TYPE_BUFFER, draw, reinterpret_cast<gpointer>(painter), nullptr);
    gst_object_unref(pad);
    gst_object_unref(begin);
}

// Live sources and slow starts give other results than success, so only a plain failure counts;
// later errors come through on_message().
bool Pipeline::start() { return gst_element_set_state(pipeline_, GST_STATE_PLAYING) != GST_STATE_CHANGE_FAILURE; }

void Pipeline::rewind() {
    // Flushing throws away what is queued and lets a pipeline that reached its end run again; the
    // key unit gives the decoder a place to begin.
    const auto flags = static_cast<GstSeekFlags>(GST_SEEK_FLAG_FLUSH | GST_SEEK_FLAG_KEY_UNIT);
    gst_element_seek_simple(pipeline_, GST_FORMAT_TIME, flags, 0);
}

// The sample stays the caller's, whereas the buffer of the other put() is used up on every path.
void Pipeline::put(GstSample* sample) {
    if (!has_failed_) gst_app_src_push_sample(GST_APP_SRC(in_), sample);
}

void Pipeline::put(const char* element, GstBuffer* buffer) {
    GstElement* found = has_failed_ ? nullptr : gst_bin_get_by_name(GST_BIN(pipeline_), element);
    if (!found) return gst_buffer_unref(buffer);
    gst_app_src_push_buffer(GST_APP_SRC(found), buffer);
    gst_object_unref(found);
}

void Pipeline::end(const char* element) {
    GstElement* found = gst_bin_get_by_name(GST_BIN(pipeline_), element);
    if (!found) return;
    if (GST_IS_APP_SRC(found))
        gst_app_src_end_of_stream(GST_APP_SRC(found));  // behind what still waits in it
    else
        gst_element_send_event(found, gst_event_new_eos());
    gst_object_unref(found);
}

// The end or the first error fulfils the promise, whichever comes first. A future can be fetched
// only once, so a second call would throw.
void Pipeline::wait_until_written() { over_.get_future().wait_for(std::chrono::seconds(5)); }

uint64_t Pipeline::waiting() const { return gst_app_src_get_current_level_buffers(GST_APP_SRC(in_)); }

void Pipeline::ask_for_key_frame() {
    // The event travels from the sink up to the encoder: no time means as soon as possible, and
    // TRUE asks for the headers too.
    gst_element_send_event(out_, gst_video_event_new_upstream_force_key_unit(GST_CLOCK_TIME_NONE, TRUE, 0));
}

void Pipeline::set_caps(const char* element, const std::string& caps) {
    GstCaps* made = gst_caps_from_string(caps.c_str());
    set(element, "caps", made);
    gst_caps_unref(made);
}

GstFlowReturn Pipeline::on_sample(GstElement* sink, gpointer self) {
    GstSample* sample = gst_app_sink_pull_sample(GST_APP_SINK(sink));
    if (!sample) return GST_FLOW_EOS;
    // The sample is released right after the call, so a listener that keeps it needs a reference
    // of its own. While it works, the streaming thread waits.
    const auto& listener = static_cast<Pipeline*>(self)->listener_;
    if (listener.out) listener.out(sample);
    gst_sample_unref(sample);
    return GST_FLOW_OK;
}

GstBusSyncReply Pipeline::on_message(GstBus*, GstMessage* message, gpointer pointer) {
    auto* self = static_cast<Pipeline*>(pointer);
    if (GST_MESSAGE_TYPE(message) == GST_MESSAGE_EOS && self->listener_.ended) self->listener_.ended();
    // One fault often makes several elements post errors, perhaps at once; the exchange lets only
    // the first be logged and told.
    if (GST_MESSAGE_TYPE(message) == GST_MESSAGE_ERROR && !self->has_failed_.exchange(true)) {
        GError* error = nullptr;
        gst_message_parse_error(message, &error, nullptr);
        LOG_WARNING("pictures: %s: %s", GST_OBJECT_NAME(GST_MESSAGE_SRC(message)), error ? error->message : "failed");
        g_clear_error(&error);
        if (self->listener_.failed) self->listener_.failed();
    }
    const bool is_over = GST_MESSAGE_TYPE(message) == GST_MESSAGE_EOS || self->has_failed_;
    // Fulfilling a promise twice throws, and an error may well follow an end.
    if (is_over && !self->is_over_.exchange(true)) self->over_.set_value();
    gst_message_unref(message);
    // Nobody reads the bus, so messages mustn't pile up there; a handler that drops one has to
    // release it itself.
    return GST_BUS_DROP;
}

}  // namespace zan::media
