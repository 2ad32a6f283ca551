/* Conferences: on a server, of three on this machine, and with many pictures. */
#ifndef ZAN_CALL_CONFERENCES_H
#define ZAN_CALL_CONFERENCES_H

#include <stddef.h>
#include <stdint.h>

#include "export.h"
#include "video.h"

/* Joins a conference by its access number. */
typedef struct CALL_S_CONF_PARAM {
    /* The sizes include the closing NUL: at most 31 characters here and in confpwd, 63 in
       access_number. */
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
    /* The functions that act on one member, such as zan_call_serverconf_kick_attendee(), want the
       member's number as text, not this id. */
    uint32_t ulAttendeeID;
    char acLinkedDesktop[32];
    char acLinkedPhone[32];
} CALL_S_CONF_MEMBER;

/* A slot is free by its callid, not by being zero: an array cleared with memset reads as ten taken
   slots with call id 0. */
typedef struct call_a_conferee_info {
    uint32_t callid; /* CALL_D_INVALID_ID: free */
    uint32_t is_mute;
    int32_t talk_state;
} call_a_conferee_info;

/* Both 0 and 4 mean that no conference is running, so a test for a nonzero state would take an
   ended one for a live one. */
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
    /* Ten slots of 12 bytes, from byte 24 to 143. Go through all of them and skip the free ones:
       nothing here promises that the first conferee_num slots are the taken ones. */
    call_a_conferee_info conferees[10];
    uint32_t conferee_num;
} call_s_confer_local_info;

typedef struct call_s_videoconf_video_param {
    uint32_t xresolution;
    uint32_t yresolution;
    uint32_t datarate; /* kbit/s */
} call_s_videoconf_video_param;

/* A conference that a portal has set up, as the portal describes it */
typedef struct CALL_S_VIDEOCONF_PARAM {
    uint32_t ulCallID; /* the call that leads there */
    uint32_t ulAccountID;
    uint32_t ulRole;     /* 1: the user is its chairman */
    char acConfID[32];   /* by which its server knows it */
    /* 32 characters and a NUL. The odd size leaves acSubject at byte 77, which is allowed because
       char arrays need no alignment; a number placed after it would bring in padding. */
    char acChairman[33]; /* his number */
    char acSubject[128];
    char acAuthKey[33]; /* of its data */
    char acSiteUrl[256];
    char acCmAddress[64]; /* the server of its data */
    /* Holds its place so that acUserName stays at byte 862. Using part of it for a new field means
       shortening it by the same number of bytes. */
    char acReserved[304];
    char acUserName[256];
    /* Fills the record from byte 1118 to its full 2308. */
    char acReserved2[1190];
} CALL_S_VIDEOCONF_PARAM;

/* Somebody who is to be called into a new conference */
typedef struct CALL_S_IMS_CONF_MEMBER {
    uint32_t ulBandwidth; /* kbit/s; 0: no limit */
    uint32_t ulReserved;
    char acDisplayName[257];
    /* Ends at byte 522, and two bytes of padding complete the row. Step through rows by sizeof,
       which is 524, not by the sum of the fields. */
    char acNumber[257];
} CALL_S_IMS_CONF_MEMBER;

/* A conference that a call brings into being; what is 0 or empty is left to the server */
typedef struct CALL_S_IMS_CONF_PARAM {
    /* Without it, ulDate does not set the beginning. */
    uint32_t ulScheduled; /* 1: begins at ulDate */
    uint32_t ulRate;
    uint32_t ulMediaType;     /* 1 voice, 2 video, 4 HD video, 8 telepresence */
    uint32_t ulEncryptPolicy; /* 0 forbidden, 1 as each can, 2 required */
    uint32_t ulDate;
    int32_t lDuration;
    int32_t lTimeZone;
    uint32_t ulScreenNum;
    uint32_t aulReserved[2];
    /* Goes with ulContentType: set both, since a type without this switch leaves the switch at 0,
       which reads as no type given. */
    uint32_t bHasContentType;
    uint32_t ulContentType; /* 1 prepared, 2 live */
    uint32_t aulReserved2[2];
    char acName[129];
    char acGuestPwd[33];
    char acChairmanPwd[33];
    uint32_t ulAnonymousNum; /* places for people without a name */
    /* The number of rows at pstMembers. It must match the array exactly or be smaller, as nothing
       else marks its end. */
    uint32_t ulMemberNum;
    /* Points to an array that the caller owns, one row of 524 bytes for each member: three members
       take 1572 bytes. The array must stay valid at least until the function returns. This pointer
       makes the record's size depend on the platform: 264 bytes with 32-bit pointers, 272 with
       64-bit ones. */
    const CALL_S_IMS_CONF_MEMBER* pstMembers;
} CALL_S_IMS_CONF_PARAM;

#ifdef __cplusplus
/* 12 bytes of numbers and 2296 of text, without any padding. */
static_assert(sizeof(CALL_S_VIDEOCONF_PARAM) == 2308, "");
/* 32 + 64 + 32 make 128; two numbers of 256, five fields of 4 and two texts of 32 make 596. */
static_assert(sizeof(CALL_S_CONF_PARAM) == 128 && sizeof(CALL_S_CONF_MEMBER) == 596, "");
/* Six fields of 4, ten slots of 12 and the count make 24 + 120 + 4 = 148. Changing the number of
   slots changes the size that clients must provide. */
static_assert(sizeof(call_a_conferee_info) == 12 && sizeof(call_s_confer_local_info) == 148, "");
/* For the second record an offset is checked instead of the size, which differs with the width of
   its pointer. The 14 numbers before acName give 56 everywhere. */
static_assert(sizeof(CALL_S_IMS_CONF_MEMBER) == 524 && offsetof(CALL_S_IMS_CONF_PARAM, acName) == 56, "");
#endif

/* ---- Server conferences: coming in. Results and members arrive as events. ---- */

ZAN_CALL_API uint32_t zan_call_serverconf_create(uint32_t* confid, uint32_t* callid, const char* group_uri);
/* Reserves both ids without creating the conference; zan_call_serverconf_create_by_confid()
   follows with the first. A conference and its call have separate ids of the same type, so take
   care which of them a function asks for. */
ZAN_CALL_API uint32_t zan_call_serverconf_create_confid(uint32_t* confid, uint32_t* callid);
/* in_callid is given by the caller, out_callid is written; the shorter form has neither the choice
   of account nor a call to start from. */
ZAN_CALL_API uint32_t zan_call_serverconf_create_confid_ex(uint32_t accountid, uint32_t in_callid, uint32_t* confid,
                                                           uint32_t* out_callid);
ZAN_CALL_API uint32_t zan_call_serverconf_create_by_confid(uint32_t confid, const char* group_uri);
/* Always refused with CALL_E_ERR_SERVICE_FULL: they need a conference control, and none is shipped. */
ZAN_CALL_API uint32_t zan_call_serverconf_create_videoconf(uint32_t* confid, const CALL_S_VIDEOCONF_PARAM* param);
ZAN_CALL_API uint32_t zan_call_serverconf_create_confid_brosk(uint32_t* confid, const CALL_S_VIDEOCONF_PARAM* param);
ZAN_CALL_API uint32_t zan_call_serverconf_access_reservedconf(uint32_t* callid, const char* access_code);
/* The call id goes in by value and must exist already, while
   zan_call_serverconf_access_reservedconf() writes a new one. */
ZAN_CALL_API uint32_t zan_call_serverconf_access_reserved_conf_directly(uint32_t callid, const char* access_code);
ZAN_CALL_API uint32_t zan_call_serverconf_access_reservedconf_ex(uint32_t* callid, uint32_t call_type,
                                                                 const CALL_S_CONF_PARAM* param);
ZAN_CALL_API uint32_t zan_call_serverconf_access_reserved_conf_directly_ex(uint32_t callid, uint32_t call_type,
                                                                           const CALL_S_CONF_PARAM* param);
ZAN_CALL_API uint32_t zan_call_serverconf_accept(uint32_t confid);
ZAN_CALL_API uint32_t zan_call_serverconf_accept_with_lineid(uint32_t confid, uint32_t lineid);
ZAN_CALL_API uint32_t zan_call_serverconf_transferto_conf(uint32_t confid, uint32_t callid);
/* The order differs from zan_call_serverconf_transferto_conf(), which takes the conference first.
   With conference 5, its call 8 and another call 7, that one is called with (5, 7) and this one
   with (7, 8): here both are call ids, and the call to be moved stands first. */
ZAN_CALL_API uint32_t zan_call_serverconf_transferto_conf_ex(uint32_t callid, uint32_t conf_callid);
/* The conference id is a result here: the call is given, and the function writes the id of the
   conference it goes to. */
ZAN_CALL_API uint32_t zan_call_serverconf_transferto_conf_non_refer(uint32_t callid, uint32_t* confid,
                                                                    const char* group_uri);
ZAN_CALL_API uint32_t zan_call_serverconf_leave(uint32_t confid);
ZAN_CALL_API uint32_t zan_call_serverconf_end(uint32_t confid);
ZAN_CALL_API uint32_t zan_call_leave_all_server_conf(void);
ZAN_CALL_API uint32_t zan_call_end_all_server_conf(void);

/* ---- Server conferences: while they run ---- */

/* numbers: count fields of entry_size bytes each, 256 at most */
ZAN_CALL_API uint32_t zan_call_serverconf_add_attendee(uint32_t confid, uint32_t count, const char* numbers,
                                                       uint32_t entry_size);
/* numbers is one block without gaps: field i begins at i * entry_size. Three numbers in fields of
   64 bytes start at 0, 64 and 128 and take 192 bytes. An array of pointers to texts does not fit. */
ZAN_CALL_API uint32_t zan_call_create_linkage_conf(uint32_t confid, uint32_t count, const char* numbers,
                                                   uint32_t entry_size);
ZAN_CALL_API uint32_t zan_call_serverconf_modify_right(uint32_t confid, const char* attendee_number,
                                                       uint32_t has_right);
ZAN_CALL_API uint32_t zan_call_serverconf_kick_attendee(uint32_t confid, const char* attendee_number);
ZAN_CALL_API uint32_t zan_call_serverconf_hold(uint32_t confid);
ZAN_CALL_API uint32_t zan_call_serverconf_unhold(uint32_t confid);
/* One key for each call, as with zan_call_send_DTMF(), but addressed by conference id. */
ZAN_CALL_API uint32_t zan_call_serverconf_send_DTMF(uint32_t confid, uint32_t key);
ZAN_CALL_API uint32_t zan_call_serverconf_mute(uint32_t confid, uint32_t is_mute);
ZAN_CALL_API uint32_t zan_call_serverconf_lock(uint32_t confid, uint32_t is_locked);
ZAN_CALL_API uint32_t zan_call_serverconf_set_confsubject(uint32_t confid, const char* subject);
ZAN_CALL_API uint32_t zan_call_serverconf_set_type(uint32_t confid, uint32_t type);
/* Takes the call, not a conference id, because the call is what brings the conference into being. */
ZAN_CALL_API uint32_t zan_call_serverconf_set_imsconf(uint32_t callid, const CALL_S_IMS_CONF_PARAM* param);
ZAN_CALL_API uint32_t zan_call_serverconf_add_extra_num(uint32_t confid, const char* number);
/* size is the room at security_number: pass the size of the array, not of a pointer to it. The
   functions for merging and splitting take a text of the same name. */
ZAN_CALL_API uint32_t zan_call_serverconf_get_securitynum(uint32_t confid, char* security_number, uint32_t size);
ZAN_CALL_API uint32_t zan_call_serverconf_merger(uint32_t confid, const char* security_number);
ZAN_CALL_API uint32_t zan_call_serverconf_split(uint32_t confid, const char* security_number);
/* This function and zan_call_request_ims_confinfo() take a call id, unlike their neighbours with a
   conference id. */
ZAN_CALL_API uint32_t zan_call_serverconf_set_linked(uint32_t callid, uint32_t is_linked);
ZAN_CALL_API uint32_t zan_call_request_ims_confinfo(uint32_t callid);

/* ---- Data conferences ---- */

ZAN_CALL_API uint32_t zan_call_serverconf_transferto_dataconf(uint32_t confid);
/* Writes a new conference id and a new call id; p2p_callid is the existing call and goes in by
   value. */
ZAN_CALL_API uint32_t zan_call_serverconf_p2p_transferto_dataconf(uint32_t* confid, uint32_t* callid,
                                                                  uint32_t p2p_callid, const char* group_uri);
ZAN_CALL_API uint32_t zan_call_serverconf_add_p2p_to_dataconf(uint32_t confid, const char* p2p_number);
ZAN_CALL_API uint32_t zan_call_serverconf_reject_p2pdataconf(uint32_t confid);

/* ---- Lists of conferences: they arrive as events ---- */

ZAN_CALL_API uint32_t zan_call_get_conf_list_for_account(uint32_t accountid, uint32_t subject, uint32_t page);
ZAN_CALL_API uint32_t zan_call_get_all_conf_list(void);
ZAN_CALL_API_REFUSED uint32_t zan_call_get_conf_list(uint32_t accountid);
ZAN_CALL_API uint32_t zan_call_get_vmr(uint32_t accountid);

/* ---- The conference of three on this machine ---- */

ZAN_CALL_API uint32_t zan_call_localconf_create(uint32_t callid);
/* Adds a call to the conference that zan_call_localconf_create() has begun, so that function comes
   first. Members are named by their call ids throughout. */
ZAN_CALL_API uint32_t zan_call_localconf_join(uint32_t callid);
ZAN_CALL_API uint32_t zan_call_localconf_drop_conferee(uint32_t callid);
ZAN_CALL_API uint32_t zan_call_localconf_mute_conferee(uint32_t callid);
ZAN_CALL_API uint32_t zan_call_localconf_unmute_conferee(uint32_t callid);
/* Takes a call id just as zan_call_localconf_mute_conferee() does; which side falls silent depends
   on the function, not on the id. */
ZAN_CALL_API uint32_t zan_call_localconf_mute_self(uint32_t callid);
ZAN_CALL_API uint32_t zan_call_localconf_unmute_self(uint32_t callid);
/* Takes no id, nor do the functions for resuming, ending and reading the state: the interface has
   room for one local conference at a time. */
ZAN_CALL_API uint32_t zan_call_localconf_hold(void);
ZAN_CALL_API uint32_t zan_call_localconf_unhold(void);
ZAN_CALL_API uint32_t zan_call_localconf_end(void);
/* Writes 148 bytes to info. Look at state before using the slots. */
ZAN_CALL_API uint32_t zan_call_localconf_get_conferstate(call_s_confer_local_info* info);

/* ---- Conferences of many pictures ---- */

ZAN_CALL_API_REFUSED uint32_t zan_call_videoconf_create_wnd(uint32_t confid, const call_s_videownd_info* windows,
                                                            uint32_t count);
ZAN_CALL_API_REFUSED uint32_t zan_call_videoconf_destroy_wnd(uint32_t confid);
/* Takes an array of count windows, so several can be moved in one call; size and z-order are
   changed for one window at a time, by its wndid. */
ZAN_CALL_API_REFUSED uint32_t zan_call_videoconf_change_wnd_pos(uint32_t confid, const call_s_videownd_info* windows,
                                                                uint32_t count);
ZAN_CALL_API_REFUSED uint32_t zan_call_videoconf_change_wnd_size(uint32_t confid, uint32_t wndid,
                                                                 const call_s_videownd_info* window);
ZAN_CALL_API_REFUSED uint32_t zan_call_videoconf_change_wnd_zorder(uint32_t confid, uint32_t wndid, uint32_t zorder);
ZAN_CALL_API uint32_t zan_call_videoconf_open_self_video(uint32_t confid);
ZAN_CALL_API uint32_t zan_call_videoconf_close_self_video(uint32_t confid);
ZAN_CALL_API uint32_t zan_call_videoconf_close_self_all_video(uint32_t confid);
ZAN_CALL_API_REFUSED uint32_t zan_call_videoconf_open_preview(uint32_t confid, uint32_t wndid,
                                                              const call_s_videoconf_video_param* param);
ZAN_CALL_API_REFUSED uint32_t zan_call_videoconf_close_preview(uint32_t confid);
ZAN_CALL_API_REFUSED uint32_t zan_call_videoconf_attach_attend_video_to_wnd(uint32_t confid,
                                                                            const char* attendee_number, uint32_t wndid,
                                                                            uint32_t is_high_stream);
/* Needs the window besides the attendee, the same pair that was given when attaching. */
ZAN_CALL_API_REFUSED uint32_t zan_call_videoconf_detach_attend_video_from_wnd(uint32_t confid,
                                                                              const char* attendee_number,
                                                                              uint32_t wndid);
ZAN_CALL_API_REFUSED uint32_t zan_call_videoconf_switch_attend_video_resolution(uint32_t confid,
                                                                                const char* attendee_number,
                                                                                uint32_t is_high);
ZAN_CALL_API_REFUSED uint32_t zan_call_videoconf_pause_attend_local_video(uint32_t confid, const char* attendee_number);
ZAN_CALL_API_REFUSED uint32_t zan_call_videoconf_resume_attend_local_video(uint32_t confid,
                                                                           const char* attendee_number);
ZAN_CALL_API_REFUSED uint32_t zan_call_videoconf_notify_attend_open_video(uint32_t confid, const char* attendee_number);
ZAN_CALL_API_REFUSED uint32_t zan_call_videoconf_notify_attend_close_video(uint32_t confid,
                                                                           const char* attendee_number);
ZAN_CALL_API_REFUSED uint32_t zan_call_videoconf_get_video_device_status(uint32_t confid, const char* attendee_number);
/* Takes only the id of the running voice conference and has no output for a new one. */
ZAN_CALL_API uint32_t zan_call_videoconf_voiceconf_tranfto_videoconf(uint32_t confid);

#endif
