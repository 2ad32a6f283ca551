#include "platform/media/engine.h"

#include <gst/gst.h>

#include "common/log.h"

namespace zan::media {

namespace {

std::mutex mutex;
Settings all_settings;
std::unique_ptr<Engine> running;

struct Listening {
    std::mutex mutex;
    NotifyCallback callback = nullptr;
    uintptr_t user = 0;
} listening;

// Even steps for the ear: half way down is a quarter of the amplitude.
float gain_of(uint16_t volume) {
    const float part = static_cast<float>(volume) / 100;
    return part * part;
}

}  // namespace

Access::Access() : lock(mutex), settings(all_settings), engine(running) {}

Session* Access::find(uint32_t session) const {
    if (!engine) return nullptr;
    const auto found = engine->sessions.find(session);
    return found == engine->sessions.end() ? nullptr : &found->second;
}

void tell(const Notice& notice) {
    NotifyCallback callback;
    uintptr_t user;
    {
        const std::lock_guard lock(listening.mutex);
        callback = listening.callback;
        user = listening.user;
    }
    if (callback) callback(user, notice);
}

Engine::Engine() : devices(worker, tell), mixer(devices, tell) {}

Engine::~Engine() {
    mixer.stop();
    worker.finish();
}

Tolerance tolerance_of(const Config& transport) {
    return {transport.loose_port_nego.value_or(0) != 0, transport.loose_ip_nego.value_or(0) != 0};
}

void apply(const Settings& settings, Engine& engine) {
    engine.mixer.mic_gain = gain_of(settings.mic_volume) * settings.mic_scale;
    engine.mixer.speaker_gain = gain_of(settings.speaker_volume) * settings.speaker_scale;
    engine.mixer.mic_muted = settings.mic_muted;
    engine.mixer.speaker_muted = settings.speaker_muted || settings.wave_out_muted;
    engine.mixer.set_reports(settings.reports);
}

uint32_t start(const StartRecord* start) {
    if (!start) return bad_parameter;
    Access access;
    if (access.engine) return done;
    GError* error = nullptr;
    if (!gst_init_check(nullptr, nullptr, &error)) {
        LOG_ERROR("sound cards and files can't be used: %s", error ? error->message : "unknown error");
        g_clear_error(&error);
        return no_device;
    }
    access.engine = std::make_unique<Engine>();
    apply(access.settings, *access.engine);
    access.engine->mixer.mic_tone.set(access.settings.equalizers[0]);
    access.engine->mixer.speaker_tone.set(access.settings.equalizers[1]);
    access.engine->mixer.voice_cleaner().set(access.settings.processing, access.settings.echo_canceller);
    return done;
}

uint32_t stop() {
    std::unique_ptr<Engine> engine;
    Access access;
    engine.swap(access.engine);
    // Its threads may be telling something just now: they must be able to finish.
    access.lock.unlock();
    return engine ? done : not_started;
}

uint32_t set_notify_callback(NotifyCallback callback, uintptr_t user) {
    const std::lock_guard lock(listening.mutex);
    listening.callback = callback;
    listening.user = user;
    return done;
}

}  // namespace zan::media
