// How loud it is: volumes, gains, levels and mute.

#include <bit>

#include "api/request_frame.h"
#include "common/log.h"
#include "zan_call/media.h"

using namespace zan;

static bool is_valid_volume(uint32_t volume, const char* place, uint32_t value, uint32_t places) {
    if (volume > 100) LOG_ERROR("Invalid param, volume:%u", volume);
    if (value >= places) LOG_ERROR("Invalid param, %s:%u", place, value);
    return volume <= 100 && value < places;
}

uint32_t zan_call_media_set_mic_volume(uint32_t direction, uint32_t volume) {
    if (!is_valid_volume(volume, "enAudDirection", direction, 8)) return CALL_E_ERR_PARAM_ERROR;
    return ask(CALL_E_MSG_MPROC_SET_AUDIO_IN_VOLUME, {direction, volume});
}

uint32_t zan_call_media_set_speak_volume(uint32_t device, uint32_t volume) {
    if (!is_valid_volume(volume, "dev", device, 10)) return CALL_E_ERR_PARAM_ERROR;
    return ask(CALL_E_MSG_MPROC_SET_AUDIO_VOLUME, {device, volume});
}

uint32_t zan_call_media_get_mic_volume(uint32_t* volume) {
    return ask_for(volume, CALL_E_MSG_MPROC_GET_MICINPUT_VOLUME);
}

uint32_t zan_call_media_get_speak_volume(uint32_t* volume) {
    return ask_for(volume, CALL_E_MSG_MPROC_GET_SPEAKOUTPUT_VOLUME);
}

uint32_t zan_call_media_get_mic_level(uint32_t* level) { return ask_for(level, CALL_E_MSG_MPROC_GET_MICINPUT_LEVEL); }

uint32_t zan_call_media_get_speak_level(uint32_t* level) {
    return ask_for(level, CALL_E_MSG_MPROC_GET_SPEAKOUTPUT_LEVEL);
}

// A gain travels as the bits of its float, and their number of bytes.
static uint32_t set_gain(uint32_t id, float gain) { return ask(id, {std::bit_cast<uint32_t>(gain), sizeof gain}); }

uint32_t zan_call_media_set_audio_ingain(float gain) { return set_gain(CALL_E_MSG_MPROC_SET_AUDIODEVICE_INGAIN, gain); }
uint32_t zan_call_media_set_audio_outgain(float gain) {
    return set_gain(CALL_E_MSG_MPROC_SET_AUDIODEVICE_OUTGAIN, gain);
}

uint32_t zan_call_media_get_audio_ingain(float* gain) { return ask_for(gain, CALL_E_MSG_MPROC_GET_AUDIODEVICE_INGAIN); }

uint32_t zan_call_media_get_audio_outgain(float* gain) {
    return ask_for(gain, CALL_E_MSG_MPROC_GET_AUDIODEVICE_OUTGAIN);
}

uint32_t zan_call_media_mute_mic(uint32_t callid, uint32_t is_mute) {
    return ask(CALL_E_MSG_MPROC_SET_MUTE_MIC, {is_mute, callid});
}

uint32_t zan_call_media_mute_speak(uint32_t callid, uint32_t is_on) {
    return ask(CALL_E_MSG_MPROC_SET_MUTE_SPEAK, {is_on, callid});
}

uint32_t zan_call_mic_mute_indicate(uint32_t callid, uint32_t is_mute) {
    return ask(CALL_E_MSG_MIC_MUTE_INDICATE, {callid, is_mute});
}

uint32_t zan_call_set_micdev_mute(uint32_t is_mute) { return ask(CALL_E_MSG_MPROC_SET_MICDEV_MUTE, {is_mute}); }
uint32_t zan_call_set_spkdev_mute(uint32_t is_mute) { return ask(CALL_E_MSG_MPROC_SET_SPKDEV_MUTE, {is_mute}); }
uint32_t zan_call_media_set_waveout_mute(uint32_t is_mute) { return ask(CALL_E_MSG_MPROC_SET_WAVEOUT_MUTE, {is_mute}); }

uint32_t zan_call_media_get_sys_mic_mute(uint32_t* is_mute) {
    return ask_for(is_mute, CALL_E_MSG_MPROC_GET_SYS_MIC_MUTE);
}

uint32_t zan_call_media_get_sys_spk_mute(uint32_t* is_mute) {
    return ask_for(is_mute, CALL_E_MSG_MPROC_GET_SYS_SPK_MUTE);
}

uint32_t zan_call_media_get_waveout_mute(uint32_t* is_mute) {
    return ask_for(is_mute, CALL_E_MSG_MPROC_GET_WAVEOUT_MUTE);
}
