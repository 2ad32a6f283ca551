// How loud it is: volumes, gains, levels and mute.

#include "adapters/media/media_adapter.h"
#include "calls/find_call.h"
#include "calls/media/mutes.h"
#include "common/log.h"
#include "platform/media/media_api.h"
#include "service/client_work.h"
#include "zan_call/media.h"

using namespace zan;

static bool is_valid_volume(uint32_t volume, const char* place, uint32_t value, uint32_t places) {
    if (volume > 100) LOG_ERROR("Invalid param, volume:%u", volume);
    if (value >= places) LOG_ERROR("Invalid param, %s:%u", place, value);
    return volume <= 100 && value < places;
}

uint32_t zan_call_media_set_mic_volume(uint32_t direction, uint32_t volume) {
    if (!is_valid_volume(volume, "enAudDirection", direction, 8)) return CALL_E_ERR_PARAM_ERROR;
    return run<engine::set_input_volume>(direction, volume);
}

uint32_t zan_call_media_set_speak_volume(uint32_t device, uint32_t volume) {
    if (!is_valid_volume(volume, "dev", device, 10)) return CALL_E_ERR_PARAM_ERROR;
    return run<engine::set_volume>(device, volume);
}

uint32_t zan_call_media_get_mic_volume(uint32_t* volume) { return run<media::get_microphone_volume>(volume); }

uint32_t zan_call_media_get_speak_volume(uint32_t* volume) { return run<media::get_speaker_volume>(volume); }

uint32_t zan_call_media_get_mic_level(uint32_t* level) { return run<media::get_microphone_level>(level); }

uint32_t zan_call_media_get_speak_level(uint32_t* level) { return run<media::get_speaker_level>(level); }

constexpr uint32_t microphone = 1, loudspeaker = 2;

static uint32_t set_gain(uint32_t side, float gain) {
    return logged("MEDIA_SetAudioVolumeScale", media::set_audio_volume_scale(side, gain));
}

uint32_t zan_call_media_set_audio_ingain(float gain) { return run<set_gain>(microphone, gain); }
uint32_t zan_call_media_set_audio_outgain(float gain) { return run<set_gain>(loudspeaker, gain); }

uint32_t zan_call_media_get_audio_ingain(float* gain) { return run<media::get_audio_volume_scale>(microphone, gain); }

uint32_t zan_call_media_get_audio_outgain(float* gain) { return run<media::get_audio_volume_scale>(loudspeaker, gain); }

uint32_t zan_call_media_mute_mic(uint32_t callid, uint32_t is_mute) {
    return run<for_call<mute_microphone>>(is_mute, callid);
}

uint32_t zan_call_media_mute_speak(uint32_t callid, uint32_t is_on) {
    return run<for_call<mute_loudspeaker>>(is_on, callid);
}

uint32_t zan_call_mic_mute_indicate(uint32_t callid, uint32_t is_mute) {
    return run<for_call<send_microphone_mute_state>>(callid, is_mute);
}

uint32_t zan_call_set_micdev_mute(uint32_t is_mute) { return run<media::mute_microphone_device>(is_mute); }
uint32_t zan_call_set_spkdev_mute(uint32_t is_mute) { return run<media::mute_speaker_device>(is_mute); }
uint32_t zan_call_media_set_waveout_mute(uint32_t is_mute) { return run<media::mute_wave_out>(is_mute); }

uint32_t zan_call_media_get_sys_mic_mute(uint32_t* is_mute) { return run<media::get_microphone_device_mute>(is_mute); }

uint32_t zan_call_media_get_sys_spk_mute(uint32_t* is_mute) { return run<media::get_speaker_device_mute>(is_mute); }

uint32_t zan_call_media_get_waveout_mute(uint32_t* is_mute) { return run<media::get_wave_out_mute>(is_mute); }
