// Mutes, devices, gains and voice processing: one setting of the media engine each.

#include "adapters/media/media_adapter.h"
#include "common/during_run.h"
#include "common/log.h"
#include "platform/media/media_api.h"

namespace zan {

namespace {

constexpr uint32_t input = 1;
constexpr uint32_t output = 2;

uint32_t logged(const char* what, uint32_t result) {
    if (result) LOG_ERROR("%s error 0x%x", what, result);
    return result;
}

uint32_t set_caps(const char* what, const media::AudioCaps& caps) { return logged(what, MEDIA_SetAudioCaps(&caps)); }

DuringRun<uint32_t> preview_session;
DuringRun<MediaPayloadTypes> payload_types;

}  // namespace

uint32_t MprocSetMicMute(uint32_t on, uint32_t session) {
    media::AudioCaps caps{.session = session};
    caps.mic_mute = on;
    return set_caps("MprocSetMicMute", caps);
}

uint32_t MprocSetSpeakMute(uint32_t on, uint32_t session) {
    media::AudioCaps caps{.session = session};
    caps.speaker_mute = on;
    return set_caps("MprocSetSpeakMute", caps);
}

uint32_t Mproc_SetVadFlag(uint32_t on) {
    media::AudioCaps caps;
    caps.voice_activity_detection = on;
    return set_caps("Mproc_SetVadFlag", caps);
}

uint32_t MprocSetInputAudioIndex(uint32_t device) {
    media::AudioCaps caps;
    caps.input_device = device;
    return set_caps("MprocSetInputAudioIndex", caps);
}

uint32_t MprocSetOutputAudioIndex(uint32_t device) {
    media::AudioCaps caps;
    caps.output_device = device;
    return set_caps("MprocSetOutputAudioIndex", caps);
}

uint32_t MprocSetAudioAnrAecAgc(uint32_t noise_reduction, uint32_t echo_cancelling, uint32_t gain_control) {
    media::AudioCaps caps;
    caps.processing = media::VoiceProcessing{noise_reduction, echo_cancelling, gain_control};
    return set_caps("MprocSetAudioAnrAecAgc", caps);
}

uint32_t MprocSetAudioDeviceInGain(float gain) {
    return logged("MEDIA_SetAudioVolumeScale", MEDIA_SetAudioVolumeScale(input, gain));
}
uint32_t MprocSetAudioDeviceOutGain(float gain) {
    return logged("MEDIA_SetAudioVolumeScale", MEDIA_SetAudioVolumeScale(output, gain));
}
uint32_t MprocGetAudioDeviceInGain(float* gain) {
    return logged("MEDIA_GetAudioVolumeScale", MEDIA_GetAudioVolumeScale(input, gain));
}
uint32_t MprocGetAudioDeviceOutGain(float* gain) {
    return logged("MEDIA_GetAudioVolumeScale", MEDIA_GetAudioVolumeScale(output, gain));
}

uint32_t MprocSetMicDevMute(uint32_t on) {
    return logged("MprocSetMicDevMute", MEDIA_ExeCmdOperation(media::mic_device_mute, &on));
}
uint32_t MprocSetSpkDevMute(uint32_t on) {
    return logged("MprocSetSpkDevMute", MEDIA_ExeCmdOperation(media::speaker_device_mute, &on));
}
uint32_t MprocSetWaveoutMute(uint32_t on) {
    return logged("MprocSetWaveoutMute", MEDIA_ExeCmdOperation(media::wave_out_mute, &on));
}
uint32_t MprocGetMicDevMute(uint32_t* on) { return MEDIA_GetMicDevMute(on); }
uint32_t MprocGetSpkDevMute(uint32_t* on) { return MEDIA_GetSpkDevMute(on); }
uint32_t MprocGetWaveoutMute(uint32_t* on) { return MEDIA_GetWaveoutMute(on); }

uint32_t MprocSetMobileAudioRoute(uint32_t route) { return logged("MEDIA_SetAudioRoute", MEDIA_SetAudioRoute(route)); }

uint32_t MprocGetMobileAudioRoute(uint32_t* route) {
    if (!route) return 1;
    uint8_t current = 0;
    const uint32_t result = logged("MEDIA_GetAudioRoute", MEDIA_GetAudioRoute(&current));
    *route = current;
    return result;
}

uint32_t MprocGetAudioMode(uint32_t* mode) { return mode ? logged("MEDIA_GetAudioMode", MEDIA_GetAudioMode(mode)) : 1; }

uint32_t Mproc_EnableAudioEngine(uint32_t on) {
    return logged("MEDIA_MediaEnableAudioEngine", MEDIA_MediaEnableAudioEngine(on));
}

uint32_t Mproc_SetAudioIsToUseRedPt(uint32_t on) {
    return logged("MEDIA_SetAudioIsToUseRedPt", MEDIA_SetAudioIsToUseRedPt(on));
}

uint32_t MprocAudioPreview(uint32_t microphone, uint32_t loudspeaker) {
    media::AudioPreview preview{.session = 0, .input_device = microphone, .output_device = loudspeaker};
    const uint32_t result = logged("MprocAudioPreview", MEDIA_AudioPreview(&preview));
    if (result == 0) *preview_session = preview.session;
    return result;
}

uint32_t MprocStopAudioPreview() {
    if (!*preview_session) return 0;
    const uint32_t result = MEDIA_EndAudioPreview(*preview_session);
    if (result == 0) *preview_session = 0;
    return result;
}

uint32_t MprocSetMediaPTParam(const MediaPayloadTypes* types) {
    if (!types) return 1;
    *payload_types = *types;
    return 0;
}

uint32_t MprocGetMediaPTParam(MediaPayloadTypes* types) {
    if (!types) return 1;
    *types = *payload_types;
    return 0;
}

}  // namespace zan
