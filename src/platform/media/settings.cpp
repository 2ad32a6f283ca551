// Settings of the whole engine: transport, devices, volumes, voice processing.

#include <cmath>
#include <utility>

#include "common/sound_rates.h"
#include "platform/media/engine.h"

namespace zan::media {

namespace {

// An empty optional means "leave it as it is", so a config that names one value changes just that
// one. It also means that nothing once set can be emptied again this way.
template <class T>
void take(std::optional<T>& kept, const std::optional<T>& given) {
    // Tests whether a value was given, not what it is: a given 0 or false is copied like anything
    // else.
    if (given) kept = given;
}

// Sets one and brings the running engine in line.
template <auto Setting, class T>
Result set(T value) {
    Access access;
    access.settings.*Setting = value;
    // Without an engine the value is only kept in the settings, and the call still counts as done.
    if (access.engine) apply(access.settings, *access.engine);
    return done;
}

// The devices are the same for everybody: others want to see it, too.
template <auto Setting, class Changed, class T>
Result set_and_tell(T value) {
    // The exchange stores the value and hands back the old one, so setting 80 over 80 ends here:
    // nothing is applied and nobody is told. The temporary Access ends with this statement, before
    // `set` makes its own.
    if (std::exchange(Access().settings.*Setting, value) == value) return done;
    const Result result = set<Setting>(value);
    // Told after `set` has returned, when its Access is gone again, so that `tell` doesn't run
    // inside it.
    tell(Changed{value});
    return result;
}

template <auto Setting, class T>
Result get(T* value) {
    // The getters that end here rely on this check and pass their pointer on unseen.
    if (!value) return bad_parameter;
    const Access access;
    *value = static_cast<T>(access.settings.*Setting);
    return done;
}

// Serves the camera's video and the presentation alike. A setting added to VideoTransport needs
// its line here, or `configure` passes over it without a word.
void take_video(VideoTransport& kept, const VideoTransport& given) {
    take(kept.ports, given.ports);
    take(kept.dscp, given.dscp);
    take(kept.force_idr, given.force_idr);
    take(kept.ars, given.ars);
    take(kept.key_frame_interval, given.key_frame_interval);
    take(kept.arq_latency, given.arq_latency);
    take(kept.mtu, given.mtu);
    take(kept.net_loss_rate, given.net_loss_rate);
    take(kept.fec_rate, given.fec_rate);
}

bool is_usable(const std::optional<PortRange>& ports) {
    // No range given is fine, as nothing changes then. A given one must start above 0 and hold at
    // least two ports: 5000 to 5001 passes, 5000 to 5000 doesn't.
    return !ports || (ports->minimum > 0 && ports->minimum < ports->maximum);
}

// Works within the caller's Access instead of making one. The echo canceller is a setting of its
// own and goes along from what is kept, since the voice cleaner takes both together.
void set_processing(Access& access, const VoiceProcessing& processing) {
    access.settings.processing = processing;
    if (access.engine) access.engine->mixer.voice_cleaner().set(processing, access.settings.echo_canceller);
}

}  // namespace

Result configure(const Config& config) {
    // All three ranges are checked before the first value is kept, so a refused config changes
    // nothing at all.
    if (!is_usable(config.audio.ports) || !is_usable(config.video.ports) || !is_usable(config.presentation.ports))
        return bad_parameter;
    Access access;
    Settings& settings = access.settings;
    take(settings.audio.ports, config.audio.ports);
    take(settings.audio.dscp, config.audio.dscp);
    take(settings.audio.qos, config.audio.qos);
    take_video(settings.video, config.video);
    take_video(settings.presentation, config.presentation);
    take(settings.transport.loose_port_nego, config.loose_port_nego);
    take(settings.transport.loose_ip_nego, config.loose_ip_nego);
    take(settings.transport.rtp_keep_alive_interval, config.rtp_keep_alive_interval);

    // Only a config that brings its own QoS part touches the reports. Switched off, their interval
    // becomes 0, while the limits are still taken over.
    if (const auto& qos = config.audio.qos) {
        settings.reports.qos = qos->enabled ? qos->interval : 0;
        settings.reports.limits = {qos->mos, static_cast<double>(qos->loss), static_cast<double>(qos->jitter),
                                   static_cast<double>(qos->delay)};
    }
    if (!access.engine) return done;
    // New values must be merged before this, because the engine is given the kept settings and not
    // the config.
    apply(settings, *access.engine);
    for (auto& [id, session] : access.engine->sessions) {
        // Indexed by the same number as `session.media`, so the order audio, video, presentation
        // has to match the order there, and a further medium needs its entry here.
        const std::array dscps{config.audio.dscp, config.video.dscp, config.presentation.dscp};
        for (size_t type = 0; type < session.media.size(); ++type) {
            const Medium& medium = session.media[type];
            if (!medium.stream) continue;
            // Running streams get a new DSCP only when this very config names one. Tolerance and
            // keep-alive below come from the merged settings and are set again each time.
            if (dscps[type]) medium.stream->set_dscp(*dscps[type]);
            medium.stream->set_tolerance(tolerance_of(session, settings.transport));
            medium.stream->set_keep_alive(std::chrono::seconds(settings.transport.rtp_keep_alive_interval.value_or(0)));
        }
    }
    return done;
}

Result set_audio_capabilities(const AudioCaps& caps) {
    const auto& rate = caps.sample_rate;
    // Checked first, so that a wrong rate also keeps the processing in the same request from being
    // changed.
    if (rate && !is_sound_rate(*rate)) return bad_parameter;
    Access access;
    if (caps.processing) set_processing(access, *caps.processing);
    // Without a given rate the old one stays, and the mixer is simply told it again.
    access.settings.sample_rate = rate.value_or(access.settings.sample_rate);
    if (!access.engine) return done;
    access.engine->mixer.wanted_rate = access.settings.sample_rate;
    if (caps.microphone) access.engine->cards->devices.choose_microphone(*caps.microphone);
    if (caps.loudspeaker) access.engine->cards->devices.choose_loudspeaker(*caps.loudspeaker);
    return done;
}

Result get_audio_capabilities(AudioAbilities* abilities) {
    if (!abilities) return bad_parameter;
    const Access access;
    // The lists of devices come from the engine's cards, so there is nothing to answer before it
    // runs.
    if (!access.engine) return not_started;
    *abilities = {access.engine->cards->devices.inputs(), access.engine->cards->devices.outputs(), runnable_codecs()};
    return done;
}

Result set_speaker_volume(uint16_t volume) {
    // The volume is unsigned, so only the upper end of 0 to 100 needs a check.
    if (volume > 100) return bad_parameter;
    return set_and_tell<&Settings::speaker_volume, SpeakerVolumeChanged>(volume);
}

Result set_microphone_volume(uint16_t volume) {
    if (volume > 100) return bad_parameter;
    return set_and_tell<&Settings::mic_volume, MicVolumeChanged>(volume);
}

Result get_speaker_volume(uint32_t* volume) { return get<&Settings::speaker_volume>(volume); }
Result get_microphone_volume(uint32_t* volume) { return get<&Settings::mic_volume>(volume); }

// The pointer to member picks which of the mixer's two levels is read. A level exists only while
// the engine runs; unlike a volume it isn't a setting that could be answered without one.
static Result read_level(std::atomic<uint16_t> Mixer::* side, uint32_t* level) {
    if (!level) return bad_parameter;
    const Access access;
    if (!access.engine) return not_started;
    *level = access.engine->mixer.*side;
    return done;
}

Result get_microphone_level(uint32_t* level) { return read_level(&Mixer::mic_level, level); }
Result get_speaker_level(uint32_t* level) { return read_level(&Mixer::speaker_level, level); }

Result set_audio_volume_scale(uint32_t direction, float scale) {
    // NaN is neither below 0 nor above 100 and would slip through the two comparisons, hence
    // `isfinite`.
    if (!std::isfinite(scale) || scale < 0 || scale > 100) return bad_parameter;
    if (direction != 1 && direction != 2) return bad_parameter;
    // Direction 1 is the microphone and 2 the loudspeaker; anything else was refused above, so the
    // second branch can only mean 2.
    direction == 1 ? set<&Settings::mic_scale>(scale) : set<&Settings::speaker_scale>(scale);
    // Told on every successful call, even when the scale is the same as before, which
    // `set_and_tell` would keep quiet about.
    tell(VolumeScaleChanged{direction, scale});
    return done;
}

Result get_audio_volume_scale(uint32_t direction, float* scale) {
    if (direction == 1) return get<&Settings::mic_scale>(scale);
    if (direction == 2) return get<&Settings::speaker_scale>(scale);
    return bad_parameter;
}

Result set_output_route(uint32_t route_mask) { return set<&Settings::output_routes>(route_mask); }
Result set_input_route(uint32_t route) { return set<&Settings::input_route>(route); }

Result set_audio_route(uint32_t route) { return set_and_tell<&Settings::mobile_route, MobileRouteChanged>(route); }
Result get_audio_route(uint32_t* route) { return get<&Settings::mobile_route>(route); }

Result mute_microphone_device(bool on) { return set_and_tell<&Settings::mic_muted, MicMuteChanged>(on); }
Result mute_speaker_device(bool on) { return set_and_tell<&Settings::speaker_muted, SpeakerMuteChanged>(on); }
Result mute_wave_out(bool on) { return set<&Settings::wave_out_muted>(on); }

// Kept the other way round: switching the sound on stores false.
Result switch_sound(bool on) { return set<&Settings::sound_is_off>(!on); }

Result get_microphone_device_mute(uint32_t* mute) { return get<&Settings::mic_muted>(mute); }
Result get_speaker_device_mute(uint32_t* mute) { return get<&Settings::speaker_muted>(mute); }
Result get_wave_out_mute(uint32_t* mute) { return get<&Settings::wave_out_muted>(mute); }

Result set_jitter_buffer(uint32_t minimum, uint32_t maximum, uint32_t interval) {
    // In milliseconds. A maximum of 0 means that none is given, so it is compared with nothing.
    if (maximum && (minimum > maximum || maximum > 1000)) return bad_parameter;
    Access access;
    // Starts from the defaults and not from what was kept: a 0 brings the default back. With 60,
    // 200 and 0, `refill` and `calm` become 60 ms, `excess` 200 ms, and `patience` is the default
    // again.
    JitterBuffer::Depth depth;
    if (minimum) depth.refill = depth.calm = std::chrono::milliseconds(minimum);
    if (maximum) depth.excess = std::chrono::milliseconds(maximum);
    if (interval) depth.patience = std::chrono::milliseconds(interval);
    access.settings.depth = depth;
    if (access.engine)
        for (auto& [id, session] : access.engine->sessions) session.sound->set_depth(depth);
    return done;
}

}  // namespace zan::media
