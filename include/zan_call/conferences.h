/* Conferences: on a server, of three on this machine, and with many pictures. */
#ifndef ZAN_CALL_CONFERENCES_H
#define ZAN_CALL_CONFERENCES_H

#include <stddef.h>
#include <stdint.h>

#include "export.h"
#include "video.h"

/* Joins a conference by its access number. */
typedef struct CALL_S_CONF_PARAM {
    char confid[32];
    char access_number[64];
    char confpwd[32];
} CALL_S_CONF_PARAM;

/* Someone in a server conference */
typedef struct CALL_S_CONF_MEMBER {
    char acNum[256];
    char acFullNum[256];
    int32_t enRole;
    int32_t enType;
    int32_t enState;
    uint32_t ulRight;
    uint32_t ulAttendeeID;
    char acLinkedDesktop[32];
    char acLinkedPhone[32];
} CALL_S_CONF_MEMBER;

typedef struct call_a_conferee_info {
    uint32_t callid; /* CALL_D_INVALID_ID: free */
    uint32_t is_mute;
    int32_t talk_state;
} call_a_conferee_info;

enum CALL_E_LOCAL_CONF_STATE {
    CALL_E_LOCAL_CONF_STATE_NONE = 0,
    CALL_E_LOCAL_CONF_STATE_CREATED = 1,
    CALL_E_LOCAL_CONF_STATE_CONFING = 2,
    CALL_E_LOCAL_CONF_STATE_HOLD = 3,
    CALL_E_LOCAL_CONF_STATE_END = 4
};

/* The conference that this machine mixes itself */
typedef struct call_s_confer_local_info {
    uint32_t confid;
    uint32_t accountid;
    uint32_t creator_callid;
    uint32_t creator_lineid;
    int32_t state; /* CALL_E_LOCAL_CONF_STATE */
    int32_t type;
    call_a_conferee_info conferees[10];
    uint32_t conferee_num;
} call_s_confer_local_info;

typedef struct call_s_videoconf_video_param {
    uint32_t xresolution;
    uint32_t yresolution;
    uint32_t datarate; /* kbit/s */
} call_s_videoconf_video_param;

/* A new video conference: as the conference server defines it */
typedef struct CALL_S_VIDEOCONF_PARAM {
    uint8_t data[2308];
} CALL_S_VIDEOCONF_PARAM;

typedef struct CALL_S_IMS_CONF_PARAM {
    uint8_t data[264];
} CALL_S_IMS_CONF_PARAM;

#ifdef __cplusplus
static_assert(sizeof(CALL_S_CONF_PARAM) == 128 && sizeof(CALL_S_CONF_MEMBER) == 596);
static_assert(sizeof(call_a_conferee_info) == 12 && sizeof(call_s_confer_local_info) == 148);
#endif

#endif
