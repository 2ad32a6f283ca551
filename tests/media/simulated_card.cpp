/*
 * Registers a GStreamer device provider whose two devices create a source and a sink element that
 * are driven by the functions here instead of by hardware. The source makes a 400 Hz hum with a
 * louder burst each half second, and the sink examines the samples it is given, so that the time
 * from one to the other can be read from a single steady clock. GStreamer calls the functions,
 * while the test steers and questions them through atomics and the mutex of the loudspeaker. All
 * state is global and fits one microphone and one loudspeaker at a time. plug_in() comes before
 * any search for devices.
 */
#include "media/simulated_card.h"

#include <gst/audio/gstaudiosink.h>
#include <gst/audio/gstaudiosrc.h>
#include <gst/gst.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdlib>
#include <mutex>
#include <thread>

namespace zan::media::simulated_card {

using namespace std::chrono_literals;

namespace {

constexpr int rate = 48000;
constexpr auto clap_interval = 500ms;
constexpr auto clap_length = 10ms;
constexpr char format[] = "audio/x-raw,format=S16LE,layout=interleaved,rate=48000,channels=1";

// Integer arithmetic: 48 samples give exactly 1,000,000 ns. The product fits 64 bits for about 53
// hours of samples. Callers pass a running total where they can, so that rounding doesn't add up.
Clock::duration length_of(int64_t samples) { return std::chrono::nanoseconds(samples * 1'000'000'000 / rate); }

struct {
    Clock::time_point from;  // sample 0
    int64_t samples = 0;
} microphone;

struct {
    std::mutex mutex;
    Clock::time_point end;  // when all that it holds will have been played
    Clock::duration room;   // what it can hold
    bool listens = false, claps = false;
    Heard heard;
    // Length of the present run of samples too weak to be hum; a stronger one sets it back to 0.
    int64_t quiet = 0;
    std::atomic<int> stall_ms{0};
} loudspeaker;

std::atomic<bool> has_server = true, stands_still = false;
std::atomic<int> opened = 0;

gboolean yes(auto*) { return TRUE; }
gboolean opens(auto*) {
    stands_still.wait(true);
    // Adds 1 or 0, so that an open that is refused isn't counted and needs no close to balance it.
    opened += has_server;
    return has_server;
}
gboolean closes(auto*) {
    stands_still.wait(true);
    --opened;
    return TRUE;
}
void fail_without_server(auto* device) {
    // Posts an error on the element's bus. The caller goes on and still reports a full buffer, so
    // a pipeline learns of the loss from the message, not from a short read or write.
    if (!has_server) GST_ELEMENT_ERROR(device, RESOURCE, FAILED, ("the sound server is gone"), (nullptr));
}
guint no_delay(auto*) { return 0; }
void nothing(auto*) {}

guint read_microphone(GstAudioSrc* card, gpointer data, guint length, GstClockTime*) {
    fail_without_server(card);
    auto* out = static_cast<int16_t*>(data);
    const guint count = length / 2;
    for (guint i = 0; i < count; ++i) {
        const int64_t sample = microphone.samples++;
        // Samples 0 to 479 of each 24,000 are the clap. At 400 Hz a wave takes 120 samples, so the
        // clap is four whole waves and the loudness changes where the signal is near zero.
        const bool claps = length_of(sample) % clap_interval < clap_length;
        out[i] = static_cast<int16_t>((claps ? 20000 : 2000) *
                                      std::sin(2 * M_PI * 400 * static_cast<double>(sample) / rate));
    }
    // Waits until the last sample would have been recorded. The time is counted from the start and
    // not from the previous read, so a late wake-up is made good by the next one.
    std::this_thread::sleep_until(microphone.from + length_of(microphone.samples));
    return length;
}

gboolean prepare_microphone(GstAudioSrc*, GstAudioRingBufferSpec*) {
    // Claps then fall on whole multiples of clap_interval after this moment, which note() relies
    // on to work out a delay.
    microphone.from = Clock::now();
    microphone.samples = 0;
    return TRUE;
}

gboolean prepare_loudspeaker(GstAudioSink*, GstAudioRingBufferSpec* spec) {
    const std::lock_guard lock(loudspeaker.mutex);
    loudspeaker.room = std::chrono::microseconds(spec->buffer_time);
    loudspeaker.end = Clock::now();
    return TRUE;
}

// The caller holds the loudspeaker's mutex. The time is the one at which the sample will be
// played, not the one at which it was written.
void note(int16_t sample, Clock::time_point at) {
    // The hum peaks at 2000 and a clap at 20000, so 300 lies well below the one and 8000 between
    // both.
    constexpr int clap = 8000, hum = 300;
    if (!loudspeaker.listens) return;
    const bool is_quiet = std::abs(sample) < hum;
    loudspeaker.quiet = is_quiet ? loudspeaker.quiet + 1 : 0;
    // The hum itself crosses zero for less than that.
    constexpr int64_t shortest_gap = rate / 1000;
    // The first 48 quiet samples in a row count as 1 ms, and each further 48 as another: a run of
    // 47 adds nothing, one of 100 adds 2 ms. Time that passes without samples isn't seen here; it
    // shows in the delays.
    if (loudspeaker.quiet == shortest_gap) loudspeaker.heard.gaps += 1ms;
    if (loudspeaker.quiet > shortest_gap && loudspeaker.quiet % shortest_gap == 0) loudspeaker.heard.gaps += 1ms;
    if (std::abs(sample) < clap) return;
    static Clock::time_point last_clap;
    // One clap has many samples above the limit. Each of them moves last_clap, so a new clap is
    // one that follows at least a quarter of a second of weaker sound.
    if (at - last_clap > clap_interval / 2) {
        // A clap made at 1000 ms and played at 1120 ms gives 120 ms. Delays from 500 ms on wrap:
        // 620 ms would also read as 120.
        const auto delay = (at - microphone.from) % clap_interval;
        loudspeaker.heard.delays.push_back(std::chrono::duration_cast<std::chrono::milliseconds>(delay));
    }
    last_clap = at;
}

gint write_loudspeaker(GstAudioSink* card, gpointer data, guint length) {
    fail_without_server(card);
    std::unique_lock lock(loudspeaker.mutex);
    const auto* samples = static_cast<const int16_t*>(data);
    const auto now = Clock::now();
    // New samples queue behind those still held, or start now if the buffer has run dry. The
    // exchange takes a stall once, so it delays this write and what follows, but isn't added
    // again.
    loudspeaker.end = std::max(loudspeaker.end, now) + std::chrono::milliseconds(loudspeaker.stall_ms.exchange(0));
    for (guint i = 0; i < length / 2; ++i) note(samples[i], loudspeaker.end + length_of(i));
    loudspeaker.end += length_of(length / 2);
    // The write returns when what is left fits the buffer: with 220 ms held and room for 200 it
    // sleeps 20 ms. The lock is given up first, or listen() would have to wait as well.
    const auto has_room = loudspeaker.end - loudspeaker.room;
    lock.unlock();
    std::this_thread::sleep_until(has_room);
    return static_cast<gint>(length);
}

// GObject converts between a type and its parent by address, so in this and the following structs
// the parent has to stay the first member.
struct SimulatedMicrophone {
    GstAudioSrc parent;
};
struct SimulatedMicrophoneClass {
    GstAudioSrcClass parent_class;
};
struct SimulatedLoudspeaker {
    GstAudioSink parent;
};
struct SimulatedLoudspeakerClass {
    GstAudioSinkClass parent_class;
};
struct SimulatedDevice {
    GstDevice parent;
};
struct SimulatedDeviceClass {
    GstDeviceClass parent_class;
};
struct SimulatedCards {
    GstDeviceProvider parent;
};
struct SimulatedCardsClass {
    GstDeviceProviderClass parent_class;
};

// Each macro generates the _get_type() function used below and expects _init and _class_init
// functions under exactly these names.
G_DEFINE_TYPE(SimulatedMicrophone, simulated_microphone, GST_TYPE_AUDIO_SRC)
G_DEFINE_TYPE(SimulatedLoudspeaker, simulated_loudspeaker, GST_TYPE_AUDIO_SINK)
G_DEFINE_TYPE(SimulatedDevice, simulated_device, GST_TYPE_DEVICE)
G_DEFINE_TYPE(SimulatedCards, simulated_cards, GST_TYPE_DEVICE_PROVIDER)

void add_pad(gpointer element, const char* name, GstPadDirection direction) {
    GstCaps* caps = gst_caps_from_string(format);
    // The base classes look for their pad templates under the names "src" and "sink". The template
    // takes its own reference to the caps, so ours is given back.
    gst_element_class_add_pad_template(GST_ELEMENT_CLASS(element),
                                       gst_pad_template_new(name, direction, GST_PAD_ALWAYS, caps));
    gst_caps_unref(caps);
    gst_element_class_set_static_metadata(GST_ELEMENT_CLASS(element), "Simulated card", "Audio", "For tests", "Tests");
}

void simulated_microphone_init(SimulatedMicrophone*) {}
void simulated_microphone_class_init(SimulatedMicrophoneClass* self) {
    add_pad(self, "src", GST_PAD_SRC);
    GstAudioSrcClass& functions = self->parent_class;
    functions.open = opens;
    functions.close = closes;
    functions.unprepare = yes;
    functions.prepare = prepare_microphone;
    functions.read = read_microphone;
    functions.delay = no_delay;
    functions.reset = nothing;
}

void simulated_loudspeaker_init(SimulatedLoudspeaker*) {}
void simulated_loudspeaker_class_init(SimulatedLoudspeakerClass* self) {
    add_pad(self, "sink", GST_PAD_SINK);
    GstAudioSinkClass& functions = self->parent_class;
    functions.open = opens;
    functions.close = closes;
    functions.unprepare = yes;
    functions.prepare = prepare_loudspeaker;
    functions.write = write_loudspeaker;
    functions.delay = no_delay;
    functions.reset = nothing;
}

void simulated_device_init(SimulatedDevice*) {}
void simulated_device_class_init(SimulatedDeviceClass* self) {
    self->parent_class.create_element = [](GstDevice* device, const gchar*) {
        // Device classes are compared part by part: "Audio/Source" contains "Source", while
        // "Audio/Sink" doesn't and gets the loudspeaker.
        const GType type = gst_device_has_classes(device, "Source") ? simulated_microphone_get_type()
                                                                    : simulated_loudspeaker_get_type();
        return GST_ELEMENT(g_object_new(type, nullptr));
    };
}

void simulated_cards_init(SimulatedCards*) {}
void simulated_cards_class_init(SimulatedCardsClass* self) {
    gst_device_provider_class_set_static_metadata(&self->parent_class, "Simulated cards", "Source/Sink/Audio",
                                                  "For tests", "Tests");
    self->parent_class.start = [](GstDeviceProvider* provider) {
        stands_still.wait(true);
        // The type is spelled out because the lambda's return type is deduced: FALSE is an int,
        // but TRUE, being !FALSE, would be a bool in C++, and the two returns would disagree.
        if (!has_server) return gboolean{FALSE};
        for (const char* kind : {"Audio/Source", "Audio/Sink"}) {
            GstCaps* caps = gst_caps_from_string(format);
            gst_device_provider_device_add(
                provider, GST_DEVICE(g_object_new(simulated_device_get_type(), "display-name", kind, "device-class",
                                                  kind, "caps", caps, nullptr)));
            gst_caps_unref(caps);
        }
        return gboolean{TRUE};
    };
}

}  // namespace

void plug_in() {
    gst_init(nullptr, nullptr);
    gst_device_provider_register(nullptr, "simulatedcards", GST_RANK_PRIMARY, simulated_cards_get_type());
}

int in_use() { return opened; }

void lose_server() { has_server = false; }
void regain_server() { has_server = true; }

void stand_still(bool on) {
    // The value changes before the waiters are woken, since each looks at it again and would
    // otherwise go back to sleep.
    stands_still = on;
    stands_still.notify_all();
}

// Replaces a stall that no write has taken yet; the two don't add up.
void stall(std::chrono::milliseconds time) { loudspeaker.stall_ms = static_cast<int>(time.count()); }

Heard listen(std::chrono::milliseconds time) {
    {
        // Held just for the reset and again for the result. In between it must be free, because
        // write_loudspeaker() needs it to note anything.
        const std::lock_guard lock(loudspeaker.mutex);
        loudspeaker.heard = {};
        loudspeaker.listens = true;
    }
    std::this_thread::sleep_for(time);
    const std::lock_guard lock(loudspeaker.mutex);
    loudspeaker.listens = false;
    return loudspeaker.heard;
}

}  // namespace zan::media::simulated_card
