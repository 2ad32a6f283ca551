// Chosen devices, voice processing, and hearing one's own microphone.

#include "adapters/media/media_adapter.h"
#include "common/during_run.h"
#include "common/log.h"
#include "platform/media/media_api.h"

namespace zan::engine {

namespace {

DuringRun<uint32_t> preview_session;

}  // namespace

Result choose_microphone(uint32_t device) {
    media::AudioCaps caps;
    caps.input_device = device;
    return logged("MprocSetInputAudioIndex", media::set_audio_capabilities(caps));
}

Result choose_loudspeaker(uint32_t device) {
    media::AudioCaps caps;
    caps.output_device = device;
    return logged("MprocSetOutputAudioIndex", media::set_audio_capabilities(caps));
}

Result set_anr_aec_agc(uint32_t noise_reduction, bool echo_cancelling, bool gain_control) {
    media::AudioCaps caps;
    caps.processing = media::VoiceProcessing{noise_reduction, echo_cancelling, gain_control};
    return logged("MprocSetAudioAnrAecAgc", media::set_audio_capabilities(caps));
}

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
