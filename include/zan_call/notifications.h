/* Starting the service and hearing from it.
 *
 *     zan_call_register_process_notifiy(on_event);
 *     zan_call_init();            on_event gets CALL_E_EVT_CALL_INIT_FINISH: 0 it runs, 1 it can't or has ended
 */
#ifndef ZAN_CALL_NOTIFICATIONS_H
#define ZAN_CALL_NOTIFICATIONS_H

#include <stddef.h>
#include <stdint.h>

#include "event_ids.h"
#include "event_records.h"
#include "export.h"

/* What the service brings up. At first: audio, video, BFCP and the call policy. */
typedef struct CALL_S_FEATURE {
    uint32_t bEnableAudio;
    uint32_t bEnableVideo;
    uint32_t bSupportCloudVideo;
    uint32_t bEnableBfcp;
    uint32_t bEnableH323;
    uint32_t bEnableCallPolicy;
    uint32_t bEnableHttpClt;
    uint32_t bEnableTunl;
} CALL_S_FEATURE;

ZAN_CALL_API uint32_t zan_call_set_feature(const CALL_S_FEATURE* feature); /* for the next start */
ZAN_CALL_API uint32_t zan_call_init(void);

/* Ends calls and registrations, and waits a second at most for the other ends, three for servers that don't confirm the
 * logout. A process that ends does the same, but not one that a signal ends (SIGTERM ...): its client has to handle it.
 * It also waits until the callbacks return, some seconds at most: they mustn't wait for the thread that stands here.
 * Not for a notification callback. */
ZAN_CALL_API uint32_t zan_call_uninit(void);

/* Runs on the service's notification thread, one event at a time; the data (event_records.h) is gone afterwards. Of
 * most events that are about a call param1 is its id, of others the account; docs/events.md names both parameters. */
typedef void (*CALL_FN_PROCESS_NOTIFY)(uint32_t event, uint32_t param1, uint32_t param2, void* data);

/* The first callback stays until it is deregistered. When the service has been stopped and starts again, the next one
 * that is registered takes its place. */
ZAN_CALL_API uint32_t zan_call_register_process_notifiy(CALL_FN_PROCESS_NOTIFY callback);

/* For a process that only listens: it gets the events of accounts, until zan_call_set_notify_client_name() makes it
 * the one that all events go to. Replaces an earlier callback. */
ZAN_CALL_API uint32_t zan_call_register_process_notifiy_ex(CALL_FN_PROCESS_NOTIFY callback);
ZAN_CALL_API uint32_t zan_call_deregister_process_notifiy_ex(void);

/* Names this client, before its first request; at most 10 characters. */
ZAN_CALL_API void zan_call_set_client_name(const char* name);
/* Waits for a service that is starting, 10 seconds at most. */
ZAN_CALL_API uint32_t zan_call_set_notify_client_name(const char* name, uint32_t is_target, uint32_t is_add);

/* The whole message around an event's data: its third parameter stands at byte 88, the data's length at byte 96. */
ZAN_CALL_API void* zan_call_get_notifiy_msg_by_msgbody(void* data);

/* ---- Questions of the media side, answered by the client. They run on the service's threads: be quick, and call no
 * function of the service that waits. A null pointer is never called. ---- */

typedef struct CALL_S_CODER_ACTION {
    uint32_t handle; /* names the coder while its call lasts */
    uint32_t media_type;
    uint32_t coder_type; /* 0 encoder, 1 decoder */
    uint32_t action;     /* 0 it begins, 1 it ends */
} CALL_S_CODER_ACTION;

typedef struct CALL_S_DECODER_SUCCESS {
    uint32_t handle;
    uint32_t height;
    uint32_t width;
} CALL_S_DECODER_SUCCESS;

typedef struct CALL_S_CHANNEL_QUERY {
    uint32_t callid;
    uint32_t coder_type; /* 0 encoder, 1 decoder */
} CALL_S_CHANNEL_QUERY;

typedef void (*CALL_FN_VIDEO_FRAME)(uint32_t width, uint32_t height, const uint8_t* i420, uint32_t length);

typedef struct CALL_S_CALL_EVENT_PROC {
    uint32_t (*cap_compare_result)(uint32_t callid, CALL_S_USER_CAP_SET* common); /* 0: take my changes over */
    uint32_t (*coder_action)(uint32_t callid, const CALL_S_CODER_ACTION* action);
    uint32_t (*set_system_time)(const void* time); /* never called, like vyre_data_mtu */
    uint32_t (*decoder_success)(uint32_t callid, const CALL_S_DECODER_SUCCESS* decoder);
    uint32_t (*is_open_logic_channel)(const CALL_S_CHANNEL_QUERY* query, uint32_t* go_on);
    uint32_t (*vyre_data_mtu)(uint32_t userid, uint32_t mtu);
    CALL_FN_VIDEO_FRAME local_video_frame;
    CALL_FN_VIDEO_FRAME remote_video_frame;
    CALL_FN_VIDEO_FRAME data_video_frame;
    uint32_t (*remote_cap_result)(uint32_t callid, CALL_S_USER_CAP_SET* remote);
    uint32_t (*open_logic_channel)(uint32_t callid, uint32_t call_bandwidth, uint32_t audio_bandwidth,
                                   uint32_t* video_bandwidth, uint32_t* aux_bandwidth);
} CALL_S_CALL_EVENT_PROC;

/* Copies the table. Pictures come only when it is registered before zan_call_init(). */
ZAN_CALL_API uint32_t zan_call_register_call_event_proc(const CALL_S_CALL_EVENT_PROC* procs);

#endif
