/* Pictures: windows, cameras, the presentation, and the terminal controller. */
#ifndef ZAN_CALL_VIDEO_H
#define ZAN_CALL_VIDEO_H

#include <stddef.h>
#include <stdint.h>

#include "export.h"

enum CALL_E_VIDEOWND_TYPE {
    CALL_E_VIDEOWND_CALLREMOTE = 0,
    CALL_E_VIDEOWND_CALLLOCAL = 1,
    CALL_E_VIDEOWND_PREVIEW = 2,
    CALL_E_VIDEOWND_AUXDATA = 3,
    CALL_E_VIDEOWND_BUTT = 4
};

enum CALL_E_COORDINATE {
    CALL_E_COORDINATE_X = 0,
    CALL_E_COORDINATE_Y = 1,
    CALL_E_COORDINATE_W = 2,
    CALL_E_COORDINATE_H = 3,
    CALL_E_COORDINATE_Z = 4,
    CALL_E_COORDINATE_BUTT = 5
};

typedef struct call_s_videownd_info {
    uint32_t videowndtype; /* CALL_E_VIDEOWND_TYPE */
    uint32_t coordinate[CALL_E_COORDINATE_BUTT];
    uint32_t render; /* the client's window: an X11 id */
    int32_t index;
    uint32_t sessionid;
    uint32_t refcount;
    uint32_t displaytype;
    char startimage[256];
} call_s_videownd_info;

/* A window for one picture of a scalable video stream */
typedef struct call_s_svc_videownd {
    uint32_t render;
    uint32_t lable;
} call_s_svc_videownd;

typedef struct call_s_video_render_info {
    uint32_t rendertype;
    uint32_t displaytype;
    uint32_t mirrortype;
} call_s_video_render_info;

typedef struct call_s_video_orient {
    uint32_t choice;
    uint32_t portrait;
    uint32_t landscape;
    uint32_t seascape;
} call_s_video_orient;

typedef struct CALL_S_VIDEO_CONTROL {
    uint32_t callid;
    uint32_t operation;
    uint32_t module;
    uint32_t is_sync;
} CALL_S_VIDEO_CONTROL;

/* The codec of the wireless presentation */
typedef struct call_s_codec_info {
    uint32_t proto;
    uint32_t H264_level;
    uint32_t H264_profile;
    uint32_t width;
    uint32_t height;
    uint32_t max_frame_rate;
    uint32_t band_width;
    uint32_t param_type;
} call_s_codec_info;

typedef struct vyre_audio_param {
    char address[40];
    uint32_t data_port;
    uint32_t control_port;
    uint32_t max_link_num;
    uint32_t sock_recv_timeout;
} vyre_audio_param;

typedef struct audio_op {
    uint32_t is_set;
    char dev_name[256];
    uint32_t audio_op_type;
    uint32_t val; /* mute flag, volume or gain, by the type */
} audio_op;

typedef struct audio_gain_op {
    uint32_t is_set;
    uint32_t gain;
} audio_gain_op;

/* The terminal controller's address */
typedef struct CALL_S_TC_ADDRESS {
    uint32_t ip_type; /* 0 IPv4 */
    uint8_t address[16];
    uint32_t mask;
    uint32_t gateway;
    uint8_t reserved[12];
} CALL_S_TC_ADDRESS;

#ifdef __cplusplus
static_assert(sizeof(call_s_videownd_info) == 300 && sizeof(call_s_svc_videownd) == 8);
static_assert(sizeof(call_s_video_orient) == 16 && sizeof(CALL_S_VIDEO_CONTROL) == 16);
static_assert(sizeof(call_s_codec_info) == 32 && sizeof(vyre_audio_param) == 56);
static_assert(sizeof(audio_op) == 268 && sizeof(CALL_S_TC_ADDRESS) == 40);
#endif

#endif
