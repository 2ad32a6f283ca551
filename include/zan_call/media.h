/* Sound: files, tones, devices, volumes and tests. */
#ifndef ZAN_CALL_MEDIA_H
#define ZAN_CALL_MEDIA_H

#include <stddef.h>
#include <stdint.h>

#include "export.h"

/* Input record of the two startplay_ex calls; the handle comes back through their second
   parameter, not in here. play_file is a pointer, so the size follows the platform: with 8-byte
   pointers four bytes of padding follow loops and the record takes 32 bytes, with 4-byte pointers
   it takes 24. */
typedef struct CALL_S_PLAY_PARAM {
    uint32_t play_mode;
    uint32_t media_type;
    uint32_t loops;
    const char* play_file;
    uint32_t tc_file_value;
    uint32_t account_id;
} CALL_S_PLAY_PARAM;

/* The device functions take device_type as a plain uint32_t, so the compiler doesn't hold callers
   to these values. BUTT is no device kind but the end mark: valid kinds are below 3. */
enum CALL_E_CALL_DEVICE_TYPE {
    CALL_E_CALL_DEVICE_MIC = 0,
    CALL_E_CALL_DEVICE_SPEAK = 1,
    CALL_E_CALL_DEVICE_VIDEO = 2,
    CALL_E_CALL_DEVICE_BUTT = 3
};

/* Callers pass an array of these, so the size is also the step from one device to the next: 4 +
   256 + 4 = 264 bytes, without padding. */
typedef struct CALL_S_DEVICE_INFO {
    uint32_t index;
    char name[256];
    uint32_t camera_orient;
} CALL_S_DEVICE_INFO;

/* One record serves both the setter and the getter. It has no mark for fields that are left out,
   so to change one value, read the record first and send it back with the other two as they were. */
typedef struct call_s_hardware_params {
    uint32_t bright;
    uint32_t contrast;
    uint32_t digitalzoom;
} call_s_hardware_params;

typedef struct CALL_S_HDACCELERATE {
    uint32_t hdencoder;
    uint32_t hddecoder;
} CALL_S_HDACCELERATE;

/* 4 + 40 + 20 + 20 + 4 + 4 = 92 bytes. The three byte arrays add up to 80, which keeps nband
   aligned without padding. band_q has twice the bytes of the two arrays after it, so one index
   doesn't fit the three alike. */
typedef struct call_s_audio_eq_band {
    uint32_t samplerate;
    uint8_t band_q[40];
    uint8_t band_fo[20];
    uint8_t dbgain[20];
    uint32_t nband;
    uint32_t iACLPenabled;
} call_s_audio_eq_band;

/* Holds the three bands by value: 8 + 3 * 92 + 256 + 4 = 544 bytes, the size asserted below. A
   change to the band record therefore counts three times here and moves volmap, which begins at
   byte 284. */
typedef struct call_s_audio_eq_config {
    uint32_t paramsdirection;
    uint32_t mode;
    call_s_audio_eq_band band_8k;
    call_s_audio_eq_band band_16k;
    call_s_audio_eq_band band_48k;
    char volmap[256];
    uint32_t micvolume;
} call_s_audio_eq_config;

/* The two leading bytes put the 16-bit field at offset 2, so the record is 8 bytes without holes.
   Reordering the fields would move them for callers that are already built. */
typedef struct call_s_audio_aec_params {
    uint8_t cngmode;
    uint8_t puredelay;
    uint16_t nearallpassenergy;
    uint8_t nearcleansupenergy;
    uint8_t mode;
    uint8_t damplerate;
    uint8_t reserved;
} call_s_audio_aec_params;

typedef struct CALL_S_LOOPBACK_INFO {
    uint32_t callid;
    uint32_t type;
    uint32_t operate;
} CALL_S_LOOPBACK_INFO;

/* Both names are the same type, so the compiler accepts an answer where a request is meant. Only
   the function that is called tells them apart. */
typedef CALL_S_LOOPBACK_INFO CALL_S_LOOPBACK_REQUEST;
typedef CALL_S_LOOPBACK_INFO CALL_S_LOOPBACK_ANSWER;

/* A body that travels inside a call */
typedef struct CALL_S_DIALOG_INFO {
    /* The three texts lie in the record itself and no length goes with them. With its closing NUL,
       a text has room for 63, 63 and 511 characters. */
    char media_type[64];
    char sub_media_type[64];
    char body[512];
} CALL_S_DIALOG_INFO;

#ifdef __cplusplus
/* These checks stop a build in which a field or a packing option changes the layout. They stand
   under __cplusplus because C before C23 knows static_assert only through assert.h, which isn't
   included here. */
static_assert(sizeof(CALL_S_DEVICE_INFO) == 264 && sizeof(call_s_hardware_params) == 12, "");
static_assert(sizeof(call_s_audio_eq_config) == 544 && sizeof(call_s_audio_aec_params) == 8, "");
static_assert(sizeof(CALL_S_LOOPBACK_INFO) == 12 && sizeof(CALL_S_DIALOG_INFO) == 640, "");
#endif

/* ---- Playing and recording. A handle stops what it started. ---- */

ZAN_CALL_API uint32_t zan_call_media_startplay(uint32_t loops, const char* play_file, uint32_t* play_handle);
ZAN_CALL_API uint32_t zan_call_media_startLocalplay(uint32_t loops, const char* play_file, uint32_t* play_handle);
ZAN_CALL_API uint32_t zan_call_media_startplay_ex(const CALL_S_PLAY_PARAM* param, uint32_t* play_handle);
/* Takes the same record as the call above and has no account parameter: the account can only come
   from account_id in the record. */
ZAN_CALL_API uint32_t zan_call_media_startplay_ex_for_account_id(const CALL_S_PLAY_PARAM* param, uint32_t* play_handle);
ZAN_CALL_API_REFUSED uint32_t zan_call_media_startTcplay(uint32_t tc_file_value, uint32_t* play_handle);
ZAN_CALL_API uint32_t zan_call_media_stopplay(uint32_t play_handle);
/* Sound goes to .wav, .mp3 or .amr, with its pictures to .avi. */
ZAN_CALL_API uint32_t zan_call_media_startrecord(uint32_t callid, const char* file_name, uint32_t is_video);
/* A recording is named by its call: startrecord gives back no handle, so the same callid has to be
   passed here. */
ZAN_CALL_API uint32_t zan_call_media_stoprecord(uint32_t callid);

/* ---- Tones ---- */

ZAN_CALL_API uint32_t zan_call_media_play_signal_tone(uint32_t toneid, uint32_t is_cycle, uint32_t handle);
/* Unlike the play functions, the tone functions take the handle by value when they start, so they
   can't give one back: the caller must have it beforehand and keep it for the stop. */
ZAN_CALL_API uint32_t zan_call_media_stop_signal_tone(uint32_t handle);
ZAN_CALL_API uint32_t zan_call_media_play_signal_tone_to_conf(uint32_t toneid, uint32_t is_cycle, uint32_t handle);
ZAN_CALL_API uint32_t zan_call_media_stop_signal_tone_to_conf(uint32_t handle);
ZAN_CALL_API uint32_t zan_call_media_play_ring_tone(const char* ring_file, uint32_t handle);
ZAN_CALL_API uint32_t zan_call_media_stop_ring_tone(uint32_t handle);

/* ---- Devices ---- */

/* count: the room in devices; afterwards the number of devices, which may be more than were written. */
ZAN_CALL_API uint32_t zan_call_media_get_devices(uint32_t* count, CALL_S_DEVICE_INFO* devices, uint32_t device_type);
/* Set count anew before each call, and keep the room in a variable of its own. With room for 4 and
   6 devices present, count comes back as 6, yet only 4 records may be read; passing that 6 on with
   the same array would promise room that isn't there. */
ZAN_CALL_API uint32_t zan_call_media_get_account_devices(uint32_t accountid, uint32_t* count,
                                                         CALL_S_DEVICE_INFO* devices, uint32_t device_type);
ZAN_CALL_API uint32_t zan_call_media_set_mic_index(uint32_t index);
ZAN_CALL_API uint32_t zan_call_media_set_speak_index(uint32_t index);
ZAN_CALL_API uint32_t zan_call_media_set_video_index(uint32_t index);
/* The account comes first, then the index. Both are uint32_t, so swapped arguments compile without
   a warning. */
ZAN_CALL_API uint32_t zan_call_media_set_account_mic_index(uint32_t accountid, uint32_t index);
ZAN_CALL_API uint32_t zan_call_media_set_account_speak_index(uint32_t accountid, uint32_t index);
ZAN_CALL_API uint32_t zan_call_media_set_account_video_index(uint32_t accountid, uint32_t index);
ZAN_CALL_API uint32_t zan_call_media_get_mic_index(uint32_t* index);
ZAN_CALL_API uint32_t zan_call_media_get_speak_index(uint32_t* index);
ZAN_CALL_API uint32_t zan_call_media_get_video_index(uint32_t* index);
ZAN_CALL_API uint32_t zan_call_media_get_account_mic_index(uint32_t accountid, uint32_t* index);
ZAN_CALL_API uint32_t zan_call_media_get_account_speak_index(uint32_t accountid, uint32_t* index);
ZAN_CALL_API uint32_t zan_call_media_get_account_video_index(uint32_t accountid, uint32_t* index);
ZAN_CALL_API uint32_t zan_call_media_set_audio_indev(uint32_t route);
ZAN_CALL_API uint32_t zan_call_media_set_audio_outdev(uint32_t route);
ZAN_CALL_API uint32_t zan_call_set_mobile_audio_route(uint32_t route);
ZAN_CALL_API uint32_t zan_call_set_account_mobile_audio_route(uint32_t accountid, uint32_t route);
ZAN_CALL_API uint32_t zan_call_get_mobile_audio_route(uint32_t* route);
ZAN_CALL_API uint32_t zan_call_get_audio_mode(uint32_t* mode);
ZAN_CALL_API uint32_t zan_call_media_enable_audioengine(uint32_t enable);

/* ---- Volume (0 to 100), gain, level and mute ---- */

ZAN_CALL_API uint32_t zan_call_media_set_mic_volume(uint32_t direction, uint32_t volume);
ZAN_CALL_API uint32_t zan_call_media_set_speak_volume(uint32_t device, uint32_t volume);
/* The setters take a direction or a device before the volume; the two getters have no such
   parameter, so a caller can't choose which one is read. */
ZAN_CALL_API uint32_t zan_call_media_get_mic_volume(uint32_t* volume);
ZAN_CALL_API uint32_t zan_call_media_get_speak_volume(uint32_t* volume);
ZAN_CALL_API uint32_t zan_call_media_get_mic_level(uint32_t* level);
ZAN_CALL_API uint32_t zan_call_media_get_speak_level(uint32_t* level);
ZAN_CALL_API uint32_t zan_call_media_set_audio_ingain(float gain);
ZAN_CALL_API uint32_t zan_call_media_set_audio_outgain(float gain);
ZAN_CALL_API uint32_t zan_call_media_get_audio_ingain(float* gain);
ZAN_CALL_API uint32_t zan_call_media_get_audio_outgain(float* gain);
ZAN_CALL_API uint32_t zan_call_media_mute_mic(uint32_t callid, uint32_t is_mute);
ZAN_CALL_API uint32_t zan_call_media_mute_speak(uint32_t callid, uint32_t is_on);
ZAN_CALL_API uint32_t zan_call_mic_mute_indicate(uint32_t callid, uint32_t is_mute);
/* Without a callid, unlike the three functions above: this and the next two can't be limited to
   one call. */
ZAN_CALL_API uint32_t zan_call_set_micdev_mute(uint32_t is_mute);
ZAN_CALL_API uint32_t zan_call_set_spkdev_mute(uint32_t is_mute);
ZAN_CALL_API uint32_t zan_call_media_set_waveout_mute(uint32_t is_mute);
ZAN_CALL_API uint32_t zan_call_media_get_sys_mic_mute(uint32_t* is_mute);
ZAN_CALL_API uint32_t zan_call_media_get_sys_spk_mute(uint32_t* is_mute);
ZAN_CALL_API uint32_t zan_call_media_get_waveout_mute(uint32_t* is_mute);

/* ---- Equalizer, echo canceller and other tuning ---- */

ZAN_CALL_API uint32_t zan_call_set_EQ_param(const call_s_audio_eq_config* config, uint32_t direction);
/* The direction is passed beside the record, which has a field paramsdirection of its own; keep
   both in mind when a record that was read goes back to the setter. */
ZAN_CALL_API uint32_t zan_call_get_EQ_param(call_s_audio_eq_config* config, uint32_t direction);
ZAN_CALL_API uint32_t zan_call_set_preset_EQ_param(uint32_t preset);
ZAN_CALL_API uint32_t zan_call_set_AEC_params(const call_s_audio_aec_params* params);
ZAN_CALL_API uint32_t zan_call_set_audio_dev_options(uint32_t noise_cancelling, uint32_t echo_cancelling,
                                                     uint32_t gain_control);
ZAN_CALL_API uint32_t zan_call_set_hardware_params(const call_s_hardware_params* params);
ZAN_CALL_API uint32_t zan_call_get_hardware_params(call_s_hardware_params* params);
ZAN_CALL_API uint32_t zan_call_media_get_hdaccelerate(CALL_S_HDACCELERATE* state);
ZAN_CALL_API uint32_t zan_call_media_get_hdaccelerate_for_account(uint32_t accountid, CALL_S_HDACCELERATE* state);

/* ---- Tests ---- */

ZAN_CALL_API uint32_t zan_call_eqpt_test_start_record(uint32_t input_device, uint32_t volume, uint32_t sample_freq);
ZAN_CALL_API uint32_t zan_call_eqpt_test_stop_record(void);
ZAN_CALL_API uint32_t zan_call_eqpt_test_start_play(uint32_t output_device, uint32_t volume, uint32_t sample_freq,
                                                    uint32_t bit_width, uint32_t amplifier_type);
ZAN_CALL_API uint32_t zan_call_eqpt_test_stop_play(void);
ZAN_CALL_API uint32_t zan_call_open_audio_preview(void);
ZAN_CALL_API uint32_t zan_call_close_audio_preview(void);
ZAN_CALL_API uint32_t zan_call_loopback_request(const CALL_S_LOOPBACK_REQUEST* request);
ZAN_CALL_API uint32_t zan_call_loopback_answer(const CALL_S_LOOPBACK_ANSWER* answer);

/* ---- Others ---- */

ZAN_CALL_API uint32_t zan_call_media_get_call_basic_isIdle(void);                 /* answers 1 without any call */
ZAN_CALL_API uint32_t zan_call_media_get_call_account_isIdle(uint32_t accountid); /* the same for one account */
/* The spelling is part of the exported C symbol, so correcting it would break clients that link to
   it. */
ZAN_CALL_API uint32_t zan_call_send_diaglog_info(uint32_t callid, const CALL_S_DIALOG_INFO* info);

#endif
