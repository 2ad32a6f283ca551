/* Pictures: windows, cameras, the presentation, and the terminal controller. */
#ifndef ZAN_CALL_VIDEO_H
#define ZAN_CALL_VIDEO_H

#include <stddef.h>
#include <stdint.h>

#include "export.h"

/* The numbers are written out because records and functions carry them as plain uint32_t, such as
   videowndtype, rendertype and wndtype. Renumbering would change what an already built client asks
   for. window_renderer in src/absent/windows.h counts the same way for the first two. */
enum CALL_E_VIDEOWND_TYPE {
    CALL_E_VIDEOWND_CALLREMOTE = 0,
    CALL_E_VIDEOWND_CALLLOCAL = 1,
    CALL_E_VIDEOWND_PREVIEW = 2,
    CALL_E_VIDEOWND_AUXDATA = 3,
    /* One past the last type, so a valid type is below 4. */
    CALL_E_VIDEOWND_BUTT = 4
};

/* Places in the coordinate array of call_s_videownd_info. Z comes after the size, so the fourth
   number is a height and the fifth is the depth. */
enum CALL_E_COORDINATE {
    CALL_E_COORDINATE_X = 0,
    CALL_E_COORDINATE_Y = 1,
    CALL_E_COORDINATE_W = 2,
    CALL_E_COORDINATE_H = 3,
    CALL_E_COORDINATE_Z = 4,
    /* Gives the coordinate array its length. One more value before it would grow
       call_s_videownd_info from 300 to 304 bytes and stop the build at the size check below. */
    CALL_E_COORDINATE_BUTT = 5
};

typedef struct call_s_videownd_info {
    /* A uint32_t and not the enum itself, since the size of an enum is the compiler's choice and
       the record's layout has to stay fixed. */
    uint32_t videowndtype; /* CALL_E_VIDEOWND_TYPE */
    uint32_t coordinate[CALL_E_COORDINATE_BUTT];
    /* X11 ids fit into 32 bits, though Xlib keeps them in an unsigned long, which is wider on
       64-bit Linux. A client narrows the id when it fills this in. */
    uint32_t render; /* the client's window: an X11 id */
    int32_t index;
    uint32_t sessionid;
    uint32_t refcount;
    uint32_t displaytype;
    /* The text lies in the record itself, so a copy of the record needs no other memory to stay
       alive. */
    char startimage[256];
} call_s_videownd_info;

/* A window for one of several pictures that the far end sends (CALL_S_CALL_INFO.aulSvcLable names them) */
typedef struct call_s_svc_videownd {
    uint32_t render;
    /* Ties the window to one picture of the call. Two pictures therefore take two records, each
       with its own render. */
    uint32_t lable;
} call_s_svc_videownd;

typedef struct call_s_video_render_info {
    uint32_t rendertype;  /* CALL_E_VIDEOWND_TYPE */
    uint32_t displaytype; /* 1 fills the window */
    uint32_t mirrortype;  /* 1 changes left and right */
} call_s_video_render_info;

/* The choice says which of the three turns applies. With choice 2 and landscape 1 the picture is
   turned by 90 degrees, and the other two fields wait for their own position. */
typedef struct call_s_video_orient {
    uint32_t choice;   /* how the device is held: 1 portrait, 2 landscape, 3 seascape */
    uint32_t portrait; /* by how many quarter turns the picture is turned then */
    uint32_t landscape;
    uint32_t seascape;
} call_s_video_orient;

typedef struct CALL_S_VIDEO_CONTROL {
    uint32_t callid;
    uint32_t operation; /* 1 opens, 2 closes, 4 goes on, 8 stops */
    /* The values are single bits, so they can be added without clashing: 1 + 2 = 3 means both
       pictures, 4 + 8 = 12 the camera and what is sent. */
    uint32_t module;    /* 1 the far end's picture, 2 the own one, 4 camera, 8 what is sent, 16 received; or a sum */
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
    /* Means nothing without audio_op_type, so the two have to be set together. */
    uint32_t val; /* mute flag, volume or gain, by the type */
} audio_op;

typedef struct audio_gain_op {
    uint32_t is_set;
    uint32_t gain;
} audio_gain_op;

/* The terminal controller's address */
typedef struct CALL_S_TC_ADDRESS {
    uint32_t ip_type; /* 0 IPv4 */
    /* Has room for an IPv6 address; an IPv4 address takes 4 of the 16 bytes. The mask and the
       gateway have 32 bits each, which is the width of IPv4. */
    uint8_t address[16];
    uint32_t mask;
    uint32_t gateway;
    uint8_t reserved[12];
} CALL_S_TC_ADDRESS;

#ifdef __cplusplus
/* Clients and library exchange these records as raw memory, so a changed size has to stop the
   build. The first one is 11 numbers of 4 bytes and 256 bytes of text: 44 + 256 = 300. The checks
   stand inside the C++ guard because a C compiler may not know static_assert without assert.h. */
static_assert(sizeof(call_s_videownd_info) == 300 && sizeof(call_s_svc_videownd) == 8, "");
static_assert(sizeof(call_s_video_orient) == 16 && sizeof(CALL_S_VIDEO_CONTROL) == 16, "");
static_assert(sizeof(call_s_codec_info) == 32 && sizeof(vyre_audio_param) == 56, "");
static_assert(sizeof(audio_op) == 268 && sizeof(CALL_S_TC_ADDRESS) == 40, "");
#endif

/* ---- Windows ---- */

ZAN_CALL_API uint32_t zan_call_create_video_window(uint32_t count, const call_s_videownd_info* window);
/* Takes a call id, which creating does not, so a window can be described before there is a call to
   name. */
ZAN_CALL_API uint32_t zan_call_update_video_window(uint32_t count, const call_s_videownd_info* window, uint32_t callid);
ZAN_CALL_API uint32_t zan_call_set_video_window(uint32_t count, const call_s_videownd_info* window, uint32_t callid);
ZAN_CALL_API uint32_t zan_call_change_video_window(uint32_t control_type, const call_s_videownd_info* window);
ZAN_CALL_API uint32_t zan_call_destroy_video_window(uint32_t wndtype);
/* The window is found by its type and not by its render id. The pointer carries no length; the
   order of the numbers is that of CALL_E_COORDINATE. */
ZAN_CALL_API uint32_t zan_call_change_video_window_pos(uint32_t wndtype, const uint32_t* coordinate);
ZAN_CALL_API uint32_t zan_call_change_video_window_type(uint32_t wndtype, uint32_t display_type);
/* There is no count here, unlike with the ordinary windows: each picture takes a call of its own. */
ZAN_CALL_API uint32_t zan_call_add_svc_video_window(uint32_t callid, const call_s_svc_videownd* window);
ZAN_CALL_API uint32_t zan_call_update_svc_video_window(uint32_t callid, const call_s_svc_videownd* window);
ZAN_CALL_API uint32_t zan_call_remove_svc_video_window(uint32_t callid, const call_s_svc_videownd* window);

/* ---- Previews ---- */

ZAN_CALL_API uint32_t zan_call_open_preview(uint32_t window, uint32_t camera_index);
ZAN_CALL_API uint32_t zan_call_open_preview_for_account(uint32_t accountid, uint32_t window, uint32_t camera_index);
/* Has no parameter, so it cannot say which preview is meant, whether that was opened with an
   account or without. */
ZAN_CALL_API uint32_t zan_call_close_preview(void);
ZAN_CALL_API uint32_t zan_call_open_local_preview_in_dialog(uint32_t callid);
ZAN_CALL_API uint32_t zan_call_close_local_preview_in_dialog(uint32_t callid);
ZAN_CALL_API uint32_t zan_call_open_remote_preview_in_dialog(uint32_t callid);
ZAN_CALL_API uint32_t zan_call_close_remote_preview_in_dialog(uint32_t callid);

/* ---- Video of a call. The outcome arrives as CALL_E_EVT_CALL_MODIFY_VIDEO_RESULT. ---- */

ZAN_CALL_API uint32_t zan_call_add_video(uint32_t callid);
ZAN_CALL_API uint32_t zan_call_del_video(uint32_t callid);
/* Answers a wish of the far end, while zan_call_add_video expresses one of this side. The same
   split holds for removing video. */
ZAN_CALL_API uint32_t zan_call_reply_add_video(uint32_t callid, uint32_t is_accept);
ZAN_CALL_API uint32_t zan_call_reply_del_video(uint32_t callid, uint32_t is_accept);
ZAN_CALL_API uint32_t zan_call_media_mute_video(uint32_t callid, uint32_t is_mute);
/* The call id is inside the record, so it has to be filled in there along with the operation and
   the module. */
ZAN_CALL_API uint32_t zan_call_video_control(const CALL_S_VIDEO_CONTROL* control);
/* The turns are given for one camera, so a client with two cameras describes each by its own
   index. */
ZAN_CALL_API uint32_t zan_call_set_video_orient(uint32_t callid, uint32_t camera_index,
                                                const call_s_video_orient* orient);
ZAN_CALL_API uint32_t zan_call_set_video_orient_for_account(uint32_t accountid, uint32_t callid, uint32_t camera_index,
                                                            const call_s_video_orient* orient);
ZAN_CALL_API uint32_t zan_call_set_video_render(uint32_t callid, const call_s_video_render_info* render);
ZAN_CALL_API uint32_t zan_call_set_display_rotation(uint32_t callid, uint32_t render_type, uint32_t rotation);
ZAN_CALL_API uint32_t zan_call_set_capture_rotation(uint32_t callid, uint32_t capture_index, uint32_t rotation);
ZAN_CALL_API uint32_t zan_call_set_video_capture_file(uint32_t callid, const char* file_name);
ZAN_CALL_API uint32_t zan_call_set_video_collect_mode(uint32_t callid, uint32_t mode);
ZAN_CALL_API_REFUSED uint32_t zan_call_enable_cabac_encode(uint32_t callid, uint32_t enable, uint32_t media_type);
ZAN_CALL_API_REFUSED uint32_t zan_call_set_h263plus_aux_enc_fmt(uint32_t flag);
ZAN_CALL_API_REFUSED uint32_t zan_call_set_redec_mode(uint32_t flag);
ZAN_CALL_API_REFUSED uint32_t zan_call_set_delayed_sendpkt(uint32_t flag);
ZAN_CALL_API uint32_t zan_call_set_vpuorder_enable(uint32_t enable);

/* Kept for old clients: these two do nothing. */
ZAN_CALL_API uint32_t zan_call_set_mboile_video_orient(uint32_t callid, uint32_t index,
                                                       const call_s_video_orient* orient);
/* The spelling is part of the exported name. Old clients look it up by exactly these letters, so
   correcting it would keep them from linking. */
ZAN_CALL_API uint32_t zan_call_set_mboile_video_render(uint32_t callid, const call_s_video_render_info* render);

/* ---- The presentation ---- */

ZAN_CALL_API uint32_t zan_call_start_data(uint32_t callid);
ZAN_CALL_API uint32_t zan_call_stop_data(uint32_t callid);
/* Uses the same record as zan_call_video_control, with the call id inside it. */
ZAN_CALL_API uint32_t zan_call_data_control(const CALL_S_VIDEO_CONTROL* control);
/* The size comes back through the pointer, which leaves the return value free for the result. */
ZAN_CALL_API uint32_t zan_call_get_data_maxframesize(uint32_t callid, uint32_t* max_frame_size);
ZAN_CALL_API uint32_t zan_call_get_aux_tokenstate(uint32_t callid, uint32_t* state);

/* ---- Wireless presentation ---- */

ZAN_CALL_API uint32_t zan_call_enable_vyre_data(uint32_t enable);
ZAN_CALL_API uint32_t zan_call_set_vyre_codec(uint32_t codec_type, const call_s_codec_info* codec);
ZAN_CALL_API uint32_t zan_call_start_local_vyreaux(void);
ZAN_CALL_API uint32_t zan_call_stop_local_vyreaux(void);
ZAN_CALL_API_REFUSED uint32_t zan_call_init_vyre_audio(const vyre_audio_param* param);
ZAN_CALL_API_REFUSED uint32_t zan_call_uinit_vyre_audio(void);
ZAN_CALL_API_REFUSED uint32_t zan_call_send_call_audio(uint32_t callid, uint32_t is_send, uint32_t processid);
/* Addresses a process, whereas zan_call_audio_gain_op addresses a call; the two first arguments
   are both uint32_t and the compiler will not notice a mix-up. */
ZAN_CALL_API_REFUSED uint32_t zan_call_media_audio_op(uint32_t processid, const audio_op* operation);
ZAN_CALL_API_REFUSED uint32_t zan_call_audio_gain_op(uint32_t callid, const audio_gain_op* operation);

/* ---- The terminal controller ---- */

ZAN_CALL_API_REFUSED uint32_t zan_call_connect_tc(void);
ZAN_CALL_API_REFUSED uint32_t zan_call_disconnect_tc(void);
ZAN_CALL_API_REFUSED uint32_t zan_call_get_tc_ipaddr(CALL_S_TC_ADDRESS* address);
ZAN_CALL_API_REFUSED uint32_t zan_call_get_tc_log(void);

#endif
