/* Sound: files, tones, devices, volumes and tests. */
#ifndef ZAN_CALL_MEDIA_H
#define ZAN_CALL_MEDIA_H

#include <stddef.h>
#include <stdint.h>

#include "export.h"

typedef struct CALL_S_PLAY_PARAM {
    uint32_t play_mode;
    uint32_t media_type;
    uint32_t loops;
    const char* play_file;
    uint32_t tc_file_value;
    uint32_t account_id;
} CALL_S_PLAY_PARAM;

enum CALL_E_CALL_DEVICE_TYPE {
    CALL_E_CALL_DEVICE_MIC = 0,
    CALL_E_CALL_DEVICE_SPEAK = 1,
    CALL_E_CALL_DEVICE_VIDEO = 2,
    CALL_E_CALL_DEVICE_BUTT = 3
};

typedef struct CALL_S_DEVICE_INFO {
    uint32_t index;
    char name[256];
    uint32_t camera_orient;
} CALL_S_DEVICE_INFO;

typedef struct call_s_hardware_params {
    uint32_t bright;
    uint32_t contrast;
    uint32_t digitalzoom;
} call_s_hardware_params;

typedef struct CALL_S_HDACCELERATE {
    uint32_t hdencoder;
    uint32_t hddecoder;
} CALL_S_HDACCELERATE;

typedef struct call_s_audio_eq_band {
    uint32_t samplerate;
    uint8_t band_q[40];
    uint8_t band_fo[20];
    uint8_t dbgain[20];
    uint32_t nband;
    uint32_t iACLPenabled;
} call_s_audio_eq_band;

typedef struct call_s_audio_eq_config {
    uint32_t paramsdirection;
    uint32_t mode;
    call_s_audio_eq_band band_8k;
    call_s_audio_eq_band band_16k;
    call_s_audio_eq_band band_48k;
    char volmap[256];
    uint32_t micvolume;
} call_s_audio_eq_config;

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

typedef CALL_S_LOOPBACK_INFO CALL_S_LOOPBACK_REQUEST;
typedef CALL_S_LOOPBACK_INFO CALL_S_LOOPBACK_ANSWER;

/* A body that travels inside a call */
typedef struct CALL_S_DIALOG_INFO {
    char media_type[64];
    char sub_media_type[64];
    char body[512];
} CALL_S_DIALOG_INFO;

#ifdef __cplusplus
static_assert(sizeof(CALL_S_DEVICE_INFO) == 264 && sizeof(call_s_hardware_params) == 12);
static_assert(sizeof(call_s_audio_eq_config) == 544 && sizeof(call_s_audio_aec_params) == 8);
static_assert(sizeof(CALL_S_LOOPBACK_INFO) == 12 && sizeof(CALL_S_DIALOG_INFO) == 640);
#endif

#endif
