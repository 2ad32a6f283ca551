// Mutes, devices, gains and voice processing: one setting of the media engine each.

#include "adapters/media/media_adapter.h"
#include "common/during_run.h"
#include "common/log.h"
#include "platform/media/media_api.h"

namespace zan::engine {

namespace {

constexpr uint32_t input = 1;
constexpr uint32_t output = 2;

Result set_caps(const char* what, const media::AudioCaps& caps) {
    return logged(what, media::set_audio_capabilities(&caps));
}

DuringRun<uint32_t> preview_session;

}  // namespace

Result mute_microphone(bool on, uint32_t session) {
    media::AudioCaps caps{.session = session};
    caps.mic_mute = on;
    return set_caps("MprocSetMicMute", caps);
}

Result mute_speaker(bool on, uint32_t session) {
    media::AudioCaps caps{.session = session};
    caps.speaker_mute = on;
    return set_caps("MprocSetSpeakMute", caps);
}

Result choose_microphone(uint32_t device) {
    media::AudioCaps caps;
    caps.input_device = device;
    return set_caps("MprocSetInputAudioIndex", caps);
}

Result choose_loudspeaker(uint32_t device) {
    media::AudioCaps caps;
    caps.output_device = device;
    return set_caps("MprocSetOutputAudioIndex", caps);
}

Result set_anr_aec_agc(uint32_t noise_reduction, bool echo_cancelling, bool gain_control) {
    media::AudioCaps caps;
    caps.processing = media::VoiceProcessing{noise_reduction, echo_cancelling, gain_control};
    return set_caps("MprocSetAudioAnrAecAgc", caps);
}

Result set_input_gain(float gain) {
    return logged("MEDIA_SetAudioVolumeScale", media::set_audio_volume_scale(input, gain));
}
Result set_output_gain(float gain) {
    return logged("MEDIA_SetAudioVolumeScale", media::set_audio_volume_scale(output, gain));
}
Result get_input_gain(float* gain) {
    return logged("MEDIA_GetAudioVolumeScale", media::get_audio_volume_scale(input, gain));
}
Result get_output_gain(float* gain) {
    return logged("MEDIA_GetAudioVolumeScale", media::get_audio_volume_scale(output, gain));
}

Result set_microphone_device_mute(bool on) { return logged("MprocSetMicDevMute", media::mute_microphone_device(on)); }
Result set_speaker_device_mute(bool on) { return logged("MprocSetSpkDevMute", media::mute_speaker_device(on)); }
Result set_wave_out_mute(bool on) { return logged("MprocSetWaveoutMute", media::mute_wave_out(on)); }
Result get_microphone_device_mute(uint32_t* on) { return media::get_microphone_device_mute(on); }
Result get_speaker_device_mute(uint32_t* on) { return media::get_speaker_device_mute(on); }
Result get_wave_out_mute(uint32_t* on) { return media::get_wave_out_mute(on); }

Result set_audio_route(uint32_t route) { return logged("MEDIA_SetAudioRoute", media::set_audio_route(route)); }

Result get_audio_route(uint32_t* route) {
    if (!route) return 1;
    uint8_t current = 0;
    const uint32_t result = logged("MEDIA_GetAudioRoute", media::get_audio_route(&current));
    *route = current;
    return result;
}

Result get_audio_mode(uint32_t* mode) { return mode ? logged("MEDIA_GetAudioMode", media::get_audio_mode(mode)) : 1; }

Result start_audio_preview(uint32_t microphone, uint32_t loudspeaker) {
    media::AudioPreview preview{.session = 0, .input_device = microphone, .output_device = loudspeaker};
    const uint32_t result = logged("MprocAudioPreview", media::start_audio_preview(&preview));
    if (result == 0) *preview_session = preview.session;
    return result;
}

Result stop_audio_preview() {
    if (!*preview_session) return 0;
    const uint32_t result = media::stop_audio_preview(*preview_session);
    if (result == 0) *preview_session = 0;
    return result;
}

}  // namespace zan::engine
