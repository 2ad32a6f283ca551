// Chosen devices and voice processing.

#include "adapters/media/media_adapter.h"
#include "platform/media/media_api.h"

namespace zan::engine {

Result choose_microphone(DeviceNumber device) {
    media::AudioCaps caps;
    caps.microphone = device;
    return logged("MprocSetInputAudioIndex", media::set_audio_capabilities(caps));
}

Result choose_loudspeaker(DeviceNumber device) {
    media::AudioCaps caps;
    caps.loudspeaker = device;
    return logged("MprocSetOutputAudioIndex", media::set_audio_capabilities(caps));
}

Result set_anr_aec_agc(uint32_t noise_reduction, bool echo_cancelling, bool gain_control) {
    media::AudioCaps caps;
    caps.processing = media::VoiceProcessing{noise_reduction, echo_cancelling, gain_control};
    return logged("MprocSetAudioAnrAecAgc", media::set_audio_capabilities(caps));
}

Result set_sound_rate(uint32_t hertz) {
    media::AudioCaps caps;
    caps.sample_rate = hertz;
    return logged("MEDIA_SetAudioCaps", media::set_audio_capabilities(caps));
}

}  // namespace zan::engine
