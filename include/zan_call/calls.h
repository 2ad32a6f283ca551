/* Calls: placing, answering, ending and steering them. */
#ifndef ZAN_CALL_CALLS_H
#define ZAN_CALL_CALLS_H

#include <stddef.h>
#include <stdint.h>

#include "export.h"
#include "media_records.h"

/* An id that names nothing. */
#define CALL_D_INVALID_ID 0xFFFFFFFFu

/* Declares the client's interface to single calls: functions that return a uint32_t result and
   report progress through events, and the records that describe a call. A call is known by its id,
   which a start function writes through a pointer or one of the create functions reserves
   beforehand; the other operations then take that id by value. Events and zan_call_get_call_info()
   answer with CALL_S_CALL_INFO, whose first part carries the state. An id stays taken until the
   destroy event reports CALL_E_CALL_STATE_BUTT. Records pass by pointer between client and
   library, so both sides must agree on their layout to the byte. */
enum CALL_E_CALL_TYPE { CALL_E_CALL_TYPE_AUDIO = 0, CALL_E_CALL_TYPE_VIDEO = 1, CALL_E_CALL_TYPE_BUTT = 2 };

/* Has no BUTT member as its neighbours do, so a range check has to end at CALL_E_PROTOCOL_AUTO. */
enum CALL_E_PROTOCOL { CALL_E_PROTOCOL_SIP = 0, CALL_E_PROTOCOL_H323 = 1, CALL_E_PROTOCOL_AUTO = 2 };

enum CALL_E_CALL_STATE {
    CALL_E_CALL_STATE_IDLE = 0,
    CALL_E_CALL_STATE_IN = 1,
    CALL_E_CALL_STATE_OUT = 2,
    CALL_E_CALL_STATE_LIVE = 3,
    CALL_E_CALL_STATE_HOLD = 4,
    /* The call is over, but its id still belongs to it: only CALL_E_CALL_STATE_BUTT in the destroy
       event frees the id. A client that forgets the call here can no longer match that last event. */
    CALL_E_CALL_STATE_END = 5,
    CALL_E_CALL_STATE_BUTT = 6 /* in CALL_E_EVT_CALL_DESTROY: the id is free */
};

/* Enum values are kept in uint32_t fields because the size of a C enum is up to the compiler.
   Adding, removing or resizing a field shifts what follows and breaks clients that were built with
   the old layout. */
typedef struct CALL_S_CALL_STATE_INFO {
    uint32_t ulSipAccountID;
    uint32_t ulCallID;
    uint32_t enCallType;  /* CALL_E_CALL_TYPE */
    uint32_t enCallState; /* CALL_E_CALL_STATE */
    uint32_t enAuxTokenState;
    uint8_t ucM; /* terminal label of the presentation's owner, in an H.323 conference */
    uint8_t ucT;
    char acTelNum[256];
    char acDisplayName[256];
    /* Decides how much of aucIpAddr counts: 16 bytes when set, otherwise four. Check it before
       formatting the address. */
    uint32_t bIsIPv6;
    uint8_t aucIpAddr[16]; /* IPv4: the first four bytes */
    uint32_t bIsDomain;
    char acDomainIp[256];
    uint32_t ulReasonCode;
    uint32_t ulNonStdReason;
    uint32_t bIsIn;
    uint32_t bIsPassiveEnd; /* the other side ended the call */
    uint32_t enAlertType;
    uint32_t bIsAccept;
    uint32_t bIsTimeout;
    uint32_t bIsInLocalConf;
    uint32_t bIsInBridgeConf;
    uint32_t bCompletedElsewhere;
    uint32_t bIsAutoAnswer;
    uint32_t ulAutoAnswerTime;
    uint32_t ulCause;
    char acPresetMsg[100];
    uint32_t bIsPaging;
    uint32_t bHaveSDP;
    uint32_t bIsPAIHeader;
    char acOtherAlertInfo[64];
} CALL_S_CALL_STATE_INFO;

/* One call, as its events and zan_call_get_call_info() describe it. */
typedef struct CALL_S_CALL_INFO {
    /* Stands first, so the address of the whole record is also the address of its state part. The
       size of that part, 1044 bytes, is the base of every offset below. */
    CALL_S_CALL_STATE_INFO stCallStateInfo;
    uint32_t enUriType; /* 1, 2: intercom */
    uint32_t bIsFwdCallForbidden;
    uint32_t bIsFwdCall;
    char acFwdFromNum[256];
    char acFwdFromName[256];
    char acTelNumTel[256];
    char acDisplayNameTel[256];
    uint32_t bIsShareLine;
    uint32_t ulSCALineID;
    uint32_t ulBossLineID;
    uint32_t bIsReplaceCall;
    uint32_t ulReplaceCallID;
    char acBossNum[256];
    uint32_t bRmtCtrl;
    uint32_t ulSwitchId;
    uint32_t bIsFocus; /* the other side is a conference server */
    char acServerConfType[256];
    char acServerConfID[256];
    uint32_t ulOrientType;
    char acLocalAddr[16];
    char acRemoteAddr[16];
    char acUserAgent[256];
    uint32_t enAudioSendMode;
    uint32_t enVideoSendMode;
    uint32_t enDataSendMode;
    uint32_t bIsLowBWSwitchToAudio;
    char acRemProductID[256];
    char acRemVersionID[256];
    char acRemSiteName[256];
    uint32_t ulBandWidth; /* kbit/s */
    uint32_t enProtocol;  /* CALL_E_PROTOCOL */
    uint32_t bIsProtocolEncrypt;
    uint32_t bIsIPCall;
    uint32_t enTransportType;
    /* Test single bits, not the whole value: video and data together give 6, which equals neither
       2 nor 4. */
    uint32_t ulConfMediaType; /* bits: 2 video, 4 data */
    /* Because 3 means not set, a record filled with zeros does not say "unknown" here but names
       topology 0. */
    uint32_t enConfTopology;  /* 3: not set */
    uint32_t bIsEmergencyCall;
    uint32_t bIsSvcCall;
    /* Counts entries of aulSvcLable, so it must not exceed 7. Three bytes of padding follow, which
       bring the array to a multiple of four. */
    uint8_t ucSvcLableCount;
    uint32_t aulSvcLable[7];
    char acConfText[129];
    uint32_t ulFwdReason;
} CALL_S_CALL_INFO;

/* zan_call_start_call_ex() */
typedef struct call_s_call_params {
    uint32_t lineid;
    uint32_t calltype;
    uint32_t accountid;
    uint32_t reserved;
    /* An output for zan_call_start_call_ex(). zan_call_start_call_bycallid_ex() takes the record
       as const, so for that function the caller must fill in an id it already has. */
    uint32_t callid;
    char telnum1[256]; /* the paired phone's number */
    char telnum2[256]; /* the number to call */
    uint32_t last_word;
} call_s_call_params;

/* A call that rings at somebody else */
typedef struct CALL_S_GROUP_RING {
    char caller[256];
    char ring[256];
} CALL_S_GROUP_RING;

#ifdef __cplusplus
/* The offset 816 comes from five numbers (20), two labels (2) and two texts (512), which make 534,
   padded to 536; then 4 + 16 + 4 + 256 for the address fields. The checks stand under __cplusplus
   because static_assert is no keyword in older C, so a C client compiles without them. */
static_assert(sizeof(CALL_S_CALL_STATE_INFO) == 1044 && offsetof(CALL_S_CALL_STATE_INFO, ulReasonCode) == 816, "");
/* acBossNum: 1044 for the state, 12 for three numbers, 1024 for four texts and 20 for five numbers
   make 2100. */
static_assert(offsetof(CALL_S_CALL_INFO, acBossNum) == 2100 && offsetof(CALL_S_CALL_INFO, acLocalAddr) == 2884, "");
/* acConfText has 129 bytes and ends at 4153; three bytes of padding put ulFwdReason at 4156, and
   the record ends at 4160. */
static_assert(offsetof(CALL_S_CALL_INFO, acConfText) == 4024 && sizeof(CALL_S_CALL_INFO) == 4160, "");
static_assert(sizeof(call_s_call_params) == 536 && sizeof(CALL_S_GROUP_RING) == 512, "");
#endif

/* ---- Placing calls. Their progress arrives as events. ---- */

ZAN_CALL_API uint32_t zan_call_start_call(uint32_t* callid, uint32_t call_type, const char* callee_number);
ZAN_CALL_API uint32_t zan_call_start_call_ex(call_s_call_params* params); /* writes the new call's id */
ZAN_CALL_API uint32_t zan_call_anonymous_call(uint32_t* callid, const char* callee_number);
/* Unlike zan_call_anonymous_call(), lets the caller choose between audio and video. */
ZAN_CALL_API uint32_t zan_call_start_anonymous_call(uint32_t* callid, uint32_t call_type, const char* callee_number);

/* In two steps: the id first, then the call. */
ZAN_CALL_API uint32_t zan_call_create_callid(uint32_t accountid, uint32_t line_type, uint32_t lineid, uint32_t* callid);
/* call_type is a pointer to a variable that the function may change. Read the type from there
   again before starting the call, rather than using a saved copy. */
ZAN_CALL_API uint32_t zan_call_create_callid_with_protocol(uint32_t protocol, uint32_t* call_type, uint32_t* callid);
/* The second step: the id goes in by value, so a client can have it stored before the first event
   of the call arrives. zan_call_start_call() gives the id only through its pointer. */
ZAN_CALL_API uint32_t zan_call_start_call_bycallid(uint32_t callid, uint32_t call_type, const char* callee_number);
ZAN_CALL_API uint32_t zan_call_start_call_advance(uint32_t callid, const char* callee_number);
ZAN_CALL_API uint32_t zan_call_start_call_bycallid_ex(const call_s_call_params* params);
ZAN_CALL_API uint32_t zan_call_anonymous_call_bycallid(uint32_t callid, const char* callee_number);
ZAN_CALL_API uint32_t zan_call_start_anonymous_call_bycallid(uint32_t callid, uint32_t call_type,
                                                             const char* callee_number);
ZAN_CALL_API uint32_t zan_call_abbrdial_Call(uint32_t callid, uint32_t call_type, const char* callee_number);
ZAN_CALL_API uint32_t zan_call_emergency_call(uint32_t callid, const char* callee_number);
ZAN_CALL_API uint32_t zan_call_intercom_call(uint32_t callid, const char* callee_number);

/* ---- Answering and ending ---- */

ZAN_CALL_API uint32_t zan_call_alerting_call(uint32_t callid);
ZAN_CALL_API uint32_t zan_call_accept_call(uint32_t callid, uint32_t is_video);
ZAN_CALL_API uint32_t zan_call_accept_call_with_lineid(uint32_t callid, uint32_t lineid, uint32_t is_video);
ZAN_CALL_API uint32_t zan_call_answer_intercom_call(uint32_t callid);
ZAN_CALL_API uint32_t zan_call_end_call(uint32_t callid);
ZAN_CALL_API uint32_t zan_call_end_call_with_cause(uint32_t callid, uint32_t cause);
ZAN_CALL_API uint32_t zan_call_set_end_call_reason(uint32_t callid, uint32_t reason, uint32_t value);
ZAN_CALL_API uint32_t zan_call_end_allcall(void);

/* ---- Holding, transferring, tones ---- */

ZAN_CALL_API uint32_t zan_call_hold_call(uint32_t callid);
ZAN_CALL_API uint32_t zan_call_unhold_call(uint32_t callid);
ZAN_CALL_API uint32_t zan_call_private_hold_call(uint32_t callid);
ZAN_CALL_API uint32_t zan_call_pnotification_holdcall(uint32_t callid);
ZAN_CALL_API uint32_t zan_call_pnotification_unholdcall(uint32_t callid);
ZAN_CALL_API uint32_t zan_call_reinvite(uint32_t callid);
ZAN_CALL_API uint32_t zan_call_blind_transfer(uint32_t callid, const char* transto_number);
/* Both arguments are ids of the same type, so the compiler does not notice a swap: first the call
   to be transferred, then the call it is transferred to. zan_call_blind_transfer() needs a number
   instead of a second call. */
ZAN_CALL_API uint32_t zan_call_consult_transfer(uint32_t callid, uint32_t transto_callid);
ZAN_CALL_API uint32_t zan_call_divert_call(uint32_t callid, const char* divert_number);
ZAN_CALL_API uint32_t zan_call_onekey_transferto_VM(uint32_t callid, const char* vm_number, uint32_t is_picked);
ZAN_CALL_API uint32_t zan_call_mobile_extend_call(uint32_t callid, const char* mobile_number);
/* Takes one tone as a number, not a text: a code of four digits needs four calls, in order. */
ZAN_CALL_API uint32_t zan_call_send_DTMF(uint32_t callid, uint32_t tone);
ZAN_CALL_API uint32_t zan_call_play_signaltone(uint32_t callid, uint32_t tone);
ZAN_CALL_API uint32_t zan_call_stop_signaltone(uint32_t callid);

/* ---- Parking, pickup, call-back, recording on the server ---- */

ZAN_CALL_API uint32_t zan_call_callpark(uint32_t callid);
ZAN_CALL_API uint32_t zan_call_direct_callpark(uint32_t callid, const char* park_number);
ZAN_CALL_API uint32_t zan_call_get_callpark(uint32_t callid, uint32_t call_type, const char* park_number);
/* Takes an account instead of a call id, as does its cancelling counterpart, which names the same
   request by account and number. */
ZAN_CALL_API uint32_t zan_call_callback(uint32_t accountid, const char* callee_number);
ZAN_CALL_API uint32_t zan_call_cancel_callback(uint32_t accountid, const char* callee_number);
ZAN_CALL_API uint32_t zan_call_group_pickup(uint32_t callid, uint32_t call_type);
ZAN_CALL_API uint32_t zan_call_group_pickup_ex(uint32_t callid, uint32_t call_type, const CALL_S_GROUP_RING* ring);
ZAN_CALL_API uint32_t zan_call_point_pickup(uint32_t callid, uint32_t call_type, const char* callee_number);
ZAN_CALL_API uint32_t zan_call_point_pickup_ex(uint32_t callid, uint32_t call_type, const CALL_S_GROUP_RING* ring);
ZAN_CALL_API uint32_t zan_call_server_recordcall_on(uint32_t callid);
ZAN_CALL_API uint32_t zan_call_server_recordcall_off(uint32_t callid);
ZAN_CALL_API uint32_t zan_call_server_record(uint32_t callid, uint32_t second, uint32_t is_on, uint32_t third);
ZAN_CALL_API uint32_t zan_call_ctd_destroy_call(uint32_t callid);

/* ---- What is known about a call ---- */

enum CALL_E_CALL_INFO_ID {
    /* The id alone decides how many bytes are written, since zan_call_get_call_info() takes no
       size. This one needs room for 4160 bytes; a buffer for the state part alone, 1044 bytes,
       would be overrun. */
    CALL_E_CALL_INFO_CALL = 0,         /* CALL_S_CALL_INFO */
    CALL_E_CALL_INFO_SESSION_CAP = 1,  /* CALL_S_SESSION_CAP_INFO */
    CALL_E_CALL_INFO_MEDIA_CHAN = 2,   /* CALL_S_MEDIA_CHAN_INFO */
    CALL_E_CALL_INFO_ACTUAL_CHAN = 3,  /* CALL_S_ACTUAL_CHAN_INFO */
    CALL_E_CALL_INFO_MEDIA_QOS = 4,    /* CALL_S_MEDIA_QOS_INFO */
    CALL_E_CALL_INFO_CURRENT_STATE = 5 /* CALL_S_CURRENT_STATE_INFO */
};

/* The record of the information id is written to val. */
ZAN_CALL_API uint32_t zan_call_get_call_info(uint32_t callid, uint32_t infoid, void* val);

/* An account's current call; a call id names its account too. */
ZAN_CALL_API uint32_t zan_call_get_channelinfo(uint32_t callid, CALL_S_STREAM_INFO* info);
/* Takes no id, so the caller cannot choose the call; zan_call_get_channelinfo() fills the same
   record for a given one. */
ZAN_CALL_API uint32_t zan_call_get_callstatics(CALL_S_STREAM_INFO* info);

/* capability: 0 to 9; val is the record that media_records.h gives it. */
ZAN_CALL_API uint32_t zan_call_set_call_capability(uint32_t callid, uint32_t protocol, uint32_t capability,
                                                   const void* val);

/* ---- Shared lines ---- */

ZAN_CALL_API uint32_t zan_call_SCA_sub_state(uint32_t accountid);
ZAN_CALL_API uint32_t zan_call_SCA_offhook(uint32_t accountid, uint32_t lineid);
ZAN_CALL_API uint32_t zan_call_SCA_onhook(uint32_t accountid, uint32_t lineid);
/* From here to zan_call_SCA_in_bridgeconf() a call id is wanted, where the functions above take an
   account, with or without a line. */
ZAN_CALL_API uint32_t zan_call_SCA_retrieve(uint32_t callid);
ZAN_CALL_API uint32_t zan_call_SCA_insert(uint32_t callid);
ZAN_CALL_API uint32_t zan_call_SCA_in_bridgeconf(uint32_t callid);
ZAN_CALL_API uint32_t zan_call_set_SCA_private(uint32_t accountid, uint32_t call_type);

#endif
