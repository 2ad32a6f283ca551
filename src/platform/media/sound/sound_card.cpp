#include "platform/media/sound/sound_card.h"

#include <gst/app/gstappsink.h>
#include <gst/audio/audio.h>

#include <array>
#include <utility>

#include "common/log.h"
#include "platform/media/sound/urgent_thread.h"

namespace zan::media {

namespace {

// So much goes to a card, or comes from it, at a time.
constexpr int64_t card_time_us = 5000;

// Cards hold a fifth of a second by themselves, far too much for a conversation; and they are to play what comes as
// soon as they can, not at a time of their own.
void keep_short(GstElement* device) {
    GObjectClass* kind = G_OBJECT_GET_CLASS(device);
    const auto set = [&](const char* property, auto value) {
        if (g_object_class_find_property(kind, property)) g_object_set(device, property, value, nullptr);
    };
    set("latency-time", gint64{card_time_us});
    // A sink of this kind fills the buffer twice: in the program and in the card. What a microphone may hold costs
    // nothing as long as it is read in time.
    set("buffer-time", gint64{GST_IS_AUDIO_SINK(device) ? 20000 : GST_IS_AUDIO_BASE_SINK(device) ? 40000 : 60000});
    set("sync", FALSE);
}

// The threads of a card say themselves when they begin and end; what they are lent for next may be less urgent.
void set_urgency(GstMessage* message) {
    GstStreamStatusType status;
    gst_message_parse_stream_status(message, &status, nullptr);
    if (status == GST_STREAM_STATUS_TYPE_ENTER) come_first();
    if (status == GST_STREAM_STATUS_TYPE_LEAVE) step_back();
}

}  // namespace

bool CardPipeline::make(GstElement* device, const std::string& inside, bool device_first) {
    GError* error = nullptr;
    GstElement* rest = gst_parse_bin_from_description(inside.c_str(), TRUE, &error);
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

    GstBus* bus = gst_element_get_bus(pipeline_);
    gst_bus_set_sync_handler(
        bus,
        [](GstBus*, GstMessage* message, gpointer self) {
            if (GST_MESSAGE_TYPE(message) == GST_MESSAGE_ERROR || GST_MESSAGE_TYPE(message) == GST_MESSAGE_EOS)
                static_cast<CardPipeline*>(self)->failed_ = true;
            if (GST_MESSAGE_TYPE(message) == GST_MESSAGE_STREAM_STATUS) set_urgency(message);
            gst_message_unref(message);
            return GST_BUS_DROP;
        },
        this, nullptr);
    gst_object_unref(bus);
    return device_first ? gst_element_link(device, rest) : gst_element_link(rest, device);
}

bool CardPipeline::run() { return gst_element_set_state(pipeline_, GST_STATE_PLAYING) != GST_STATE_CHANGE_FAILURE; }

void CardPipeline::stop() {
    if (!pipeline_) return;
    gst_element_set_state(pipeline_, GST_STATE_NULL);
    gst_object_unref(std::exchange(pipeline_, nullptr));
}

std::unique_ptr<Microphone> Microphone::open(GstDevice* device, uint32_t rate) {
    auto microphone = std::make_unique<Microphone>(rate);
    if (!microphone->make(gst_device_create_element(device, nullptr),
                          "audioconvert ! audioresample ! " + caps_of_sound(rate) +
                              " ! appsink name=out sync=false max-buffers=50 drop=true",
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
    return microphone->run() ? std::move(microphone) : nullptr;
}

void Microphone::take(GstSample* sample) {
    GstBuffer* buffer = gst_sample_get_buffer(sample);
    GstMapInfo map;
    if (!buffer || !gst_buffer_map(buffer, &map, GST_MAP_READ)) return;
    store_.put({reinterpret_cast<const int16_t*>(map.data), map.size / sizeof(int16_t)});
    gst_buffer_unmap(buffer, &map);
}

std::unique_ptr<Loudspeaker> Loudspeaker::open(GstDevice* device, uint32_t rate) {
    auto loudspeaker = std::make_unique<Loudspeaker>(rate);
    if (!loudspeaker->make(gst_device_create_element(device, nullptr),
                           "appsrc name=in is-live=true do-timestamp=true format=time max-buffers=1 caps=" +
                               caps_of_sound(rate) + " ! audioconvert ! audioresample",
                           false))
        return nullptr;
    GstElement* in = gst_bin_get_by_name(GST_BIN(loudspeaker->pipeline_), "in");
    GstAppSrcCallbacks callbacks{};
    callbacks.need_data = [](GstAppSrc* card, guint, gpointer self) { static_cast<Loudspeaker*>(self)->feed(card); };
    gst_app_src_set_callbacks(GST_APP_SRC(in), &callbacks, loudspeaker.get(), nullptr);
    gst_object_unref(in);
    return loudspeaker->run() ? std::move(loudspeaker) : nullptr;
}

bool Loudspeaker::has_server(GstDevice* device) {
    GstElement* any = gst_device_create_element(device, nullptr);
    if (!any) return false;
    gst_object_ref_sink(any);
    bool answers = true;
    if (g_object_class_find_property(G_OBJECT_GET_CLASS(any), "server")) {
        g_object_set(any, "device", nullptr, nullptr);  // whichever it has
        answers = gst_element_set_state(any, GST_STATE_READY) != GST_STATE_CHANGE_FAILURE;
        gst_element_set_state(any, GST_STATE_NULL);
    }
    gst_object_unref(any);
    return answers;
}

// The card asks whenever it has room, and always gets something: so it never falls behind.
void Loudspeaker::feed(GstAppSrc* card) {
    std::array<int16_t, highest_rate * card_time_us / 1'000'000> most;
    const std::span samples = std::span(most).first(rate() * card_time_us / 1'000'000);
    store_.take(samples);
    GstBuffer* buffer = gst_buffer_new_memdup(samples.data(), samples.size_bytes());
    GST_BUFFER_DURATION(buffer) = card_time_us * GST_USECOND;
    gst_app_src_push_buffer(card, buffer);
}

}  // namespace zan::media
