#include "platform/media/sound/sound_card.h"

#include <gst/app/gstappsink.h>
#include <gst/app/gstappsrc.h>

#include "common/log.h"

namespace zan::media {

namespace {

constexpr size_t wanted_store = 2 * frame_samples;
constexpr size_t largest_store = 5 * frame_samples;

// Cards hold a fifth of a second by themselves, far too much for a conversation; and they are to play what comes as
// soon as they can, not at a time of their own.
void keep_short(GstElement* device) {
    GObjectClass* kind = G_OBJECT_GET_CLASS(device);
    const auto set = [&](const char* property, auto value) {
        if (g_object_class_find_property(kind, property)) g_object_set(device, property, value, nullptr);
    };
    set("latency-time", gint64{10000});
    set("buffer-time", gint64{60000});
    set("sync", FALSE);
}

}  // namespace

bool CardPipeline::run(GstElement* device, const char* inside, bool device_first) {
    GError* error = nullptr;
    GstElement* rest = gst_parse_bin_from_description(inside, TRUE, &error);
    if (!device || !rest) {
        LOG_ERROR("sound device can't be used: %s", error ? error->message : "no element");
        g_clear_error(&error);
        if (device) gst_object_unref(gst_object_ref_sink(device));
        if (rest) gst_object_unref(gst_object_ref_sink(rest));
        return false;
    }
    keep_short(device);
    pipeline_ = gst_pipeline_new(nullptr);
    gst_bin_add_many(GST_BIN(pipeline_), device, rest, nullptr);
    const bool linked = device_first ? gst_element_link(device, rest) : gst_element_link(rest, device);

    GstBus* bus = gst_element_get_bus(pipeline_);
    gst_bus_set_sync_handler(
        bus,
        [](GstBus*, GstMessage* message, gpointer self) {
            if (GST_MESSAGE_TYPE(message) == GST_MESSAGE_ERROR || GST_MESSAGE_TYPE(message) == GST_MESSAGE_EOS)
                static_cast<CardPipeline*>(self)->failed_ = true;
            gst_message_unref(message);
            return GST_BUS_DROP;
        },
        this, nullptr);
    gst_object_unref(bus);
    return linked && gst_element_set_state(pipeline_, GST_STATE_PLAYING) != GST_STATE_CHANGE_FAILURE;
}

CardPipeline::~CardPipeline() {
    if (!pipeline_) return;
    gst_element_set_state(pipeline_, GST_STATE_NULL);
    gst_object_unref(pipeline_);
}

std::unique_ptr<Microphone> Microphone::open(GstDevice* device) {
    auto microphone = std::make_unique<Microphone>();
    if (!microphone->run(gst_device_create_element(device, nullptr),
                         "audioconvert ! audioresample ! "
                         "audio/x-raw,format=S16LE,rate=16000,channels=1,layout=interleaved ! "
                         "appsink name=out sync=false max-buffers=50 drop=true",
                         true))
        return nullptr;
    GstElement* out = gst_bin_get_by_name(GST_BIN(microphone->pipeline_), "out");
    GstAppSinkCallbacks callbacks{};
    callbacks.new_sample = [](GstAppSink* sink, gpointer self) {
        if (GstSample* sample = gst_app_sink_pull_sample(sink)) {
            static_cast<Microphone*>(self)->take(sample);
            gst_sample_unref(sample);
        }
        return GST_FLOW_OK;
    };
    gst_app_sink_set_callbacks(GST_APP_SINK(out), &callbacks, microphone.get(), nullptr);
    gst_object_unref(out);
    return microphone;
}

void Microphone::take(GstSample* sample) {
    GstBuffer* buffer = gst_sample_get_buffer(sample);
    GstMapInfo map;
    if (!buffer || !gst_buffer_map(buffer, &map, GST_MAP_READ)) return;
    const auto* samples = reinterpret_cast<const int16_t*>(map.data);
    {
        const std::lock_guard lock(mutex_);
        store_.insert(store_.end(), samples, samples + map.size / 2);
        // The card is faster than we are, or the beat stood still: what is too old goes.
        if (store_.size() > std::max(largest_store, wanted_store + map.size / 2))
            store_.erase(store_.begin(), store_.end() - static_cast<ptrdiff_t>(wanted_store));
    }
    gst_buffer_unmap(buffer, &map);
}

void Microphone::read(Frame& frame) {
    const std::lock_guard lock(mutex_);
    if (store_.size() < (is_filled_ ? frame_samples : wanted_store)) {
        is_filled_ = false;
        frame = {};
        return;
    }
    is_filled_ = true;
    std::copy_n(store_.begin(), frame_samples, frame.begin());
    store_.erase(store_.begin(), store_.begin() + frame_samples);
}

std::unique_ptr<Loudspeaker> Loudspeaker::open(GstDevice* device) {
    auto loudspeaker = std::make_unique<Loudspeaker>();
    if (!loudspeaker->run(gst_device_create_element(device, nullptr),
                          "appsrc name=in is-live=true do-timestamp=true format=time max-buffers=10 "
                          "leaky-type=downstream "
                          "caps=audio/x-raw,format=S16LE,rate=16000,channels=1,layout=interleaved ! "
                          "audioconvert ! audioresample",
                          false))
        return nullptr;
    loudspeaker->input_ = gst_bin_get_by_name(GST_BIN(loudspeaker->pipeline_), "in");
    return loudspeaker;
}

Loudspeaker::~Loudspeaker() {
    if (input_) gst_object_unref(input_);
}

void Loudspeaker::write(const Frame& frame) {
    GstBuffer* buffer = gst_buffer_new_memdup(frame.data(), sizeof frame);
    GST_BUFFER_DURATION(buffer) = 20 * GST_MSECOND;
    gst_app_src_push_buffer(GST_APP_SRC(input_), buffer);
}

}  // namespace zan::media
