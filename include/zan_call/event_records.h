/* What the events carry: the data that a client's callback receives, by event. */
#ifndef ZAN_CALL_EVENT_RECORDS_H
#define ZAN_CALL_EVENT_RECORDS_H

#include <stddef.h>
#include <stdint.h>

#include "accounts.h"
#include "calls.h"
#include "conferences.h"
#include "config_records.h"
#include "media.h"
#include "media_records.h"
#include "video.h"

/* ---- Calls ---- */

/* Many events of a call whose second parameter is taken by something else */
typedef struct CALL_S_ACCOUNT_CALL {
    /* The account comes first here, while CALL_S_MODIFY_VIDEO_RESULT starts with the call and ends
       with the account. Both are plain 32-bit numbers, so the compiler won't notice if one record
       is read as the other. */
    uint32_t ulSipAccountID;
    uint32_t ulCallID;
} CALL_S_ACCOUNT_CALL;

typedef struct CALL_S_MODIFY_VIDEO_RESULT { /* CALL_E_EVT_CALL_MODIFY_VIDEO_RESULT */
    uint32_t ulCallID;
    uint32_t ulResult;
    uint32_t bIsVideo;
    uint32_t ulOrientType;
    uint32_t enVideoResult;
    uint32_t ulSipAccountID;
} CALL_S_MODIFY_VIDEO_RESULT;

typedef struct CALL_S_SESSION_MODIFIED { /* CALL_E_EVT_SESSION_MODIFIED */
    uint32_t ulCallID;
    uint32_t bIsFocus;
    char acServerConfType[256];
    char acServerConfID[256];
    uint32_t ulOrientType;
    /* Sixteen bytes hold the longest dotted IPv4 text, 15 characters and the terminator, in this
       field and the next. IPv6 text can be longer than that. */
    char acLocalAddr[16];
    char acRemoteAddr[16];
    uint32_t enHoldType;
    uint32_t enAudioSendMode;
    uint32_t enVideoSendMode;
    uint32_t enDataSendMode;
    uint32_t bIsLowBWSwitchToAudio;
    uint32_t ulConfMediaType;
    uint32_t enConfTopology;
    uint32_t bIsSvcCall;
    /* One byte at offset 588, followed by three bytes of padding, because the labels need a
       multiple of 4 and start at 592. The assert at the end of the file pins that offset. */
    uint8_t ucSvcLableCount;
    /* There is room for seven labels, and these 28 bytes bring the record from 592 to its asserted
       620. */
    uint32_t aulSvcLable[7];
} CALL_S_SESSION_MODIFIED;

typedef struct CALL_S_SESSION_CODEC { /* CALL_E_EVT_SESSION_CODEC */
    uint32_t ulCallID;
    uint32_t ulMediaType;
    uint32_t ulCodecType;
    char acCodecName[32];
} CALL_S_SESSION_CODEC;

typedef struct CALL_S_HISTORY_INFO { /* CALL_E_EVT_IMS_FORWARD_RESULT */
    uint32_t ulCount;
    /* Five rows of 128 bytes each. An index into them must stay below 5, whatever ulCount says. */
    char acNumber[5][128];
} CALL_S_HISTORY_INFO;

typedef struct CALL_S_REMOTE_PARTY { /* CALL_E_EVT_CALL_PICKUP_REMOTE_INFO */
    char acNumber[256];
    char acName[64];
} CALL_S_REMOTE_PARTY;

typedef struct CALL_S_RECORD_INFO { /* CALL_E_EVT_CALL_RECORDINFO_NOTIFY */
    uint32_t ulRecordStatus;
    uint32_t ulRecordRight;
} CALL_S_RECORD_INFO;

typedef struct CALL_S_CTD_BINDNO_LIST { /* CALL_E_EVT_TO_UI_CTD_INFO */
    uint32_t ulServiceType;
    uint32_t ulCommandType;
    uint32_t ulCtdCallID;
    /* By far the largest part of the record: 64 numbers of 256 bytes take 16384 of its 16916
       bytes. The count follows the array at offset 16396, so changing either dimension moves it
       and everything after it. */
    char acBindNo[64][256];
    uint32_t ulBindNoCount;
    char acCallerNum[256];
    char acCalleeNum[256];
    uint32_t ulSipAccountID;
} CALL_S_CTD_BINDNO_LIST;

typedef struct CALL_S_IMS_CONF_INFO { /* CALL_E_EVT_IMS_CONFINFO_NOITFY */
    uint32_t ulResult;
    char acErrorText[256];
    char acConfUrl[256];
    char acConfID[256];
    char acTerminalID[256];
    char acConfPwd[256];
} CALL_S_IMS_CONF_INFO;

/* ---- Telephone services ---- */

typedef struct CALL_S_IPT_RESULT { /* CALL_E_EVT_SET_IPT_SERVICE_SUCCESS, _FAILED */
    /* Success and failure share this record, and it has no result field. Only the event's number
       tells the two apart, so it must be kept if the data is passed on. */
    char acNumber[256];
    uint32_t enServiceRightType;
    uint32_t bIsActive;
} CALL_S_IPT_RESULT;

/* One entry takes 280 bytes: five 32-bit numbers, 256 bytes of text and the result. Each entry has
   a result of its own, so some can fail while others succeed. */
typedef struct CALL_S_FORWARD_RESULT_ENTRY {
    uint32_t ulSipAccountID;
    uint32_t ulCallID;
    int32_t enForwardType;
    int32_t enDestinationType;
    int32_t enOnOff;
    char acNumber[256];
    uint32_t ulResult;
} CALL_S_FORWARD_RESULT_ENTRY;

typedef struct CALL_S_FORWARD_RESULT { /* CALL_E_EVT_FORWARD_RESULT */
    /* Being 12 bytes long, the name leaves ulCount aligned without padding. The total is 12 + 4 +
       24 * 280 = 6736, as asserted below. */
    char acRecvNotifyApp[12];          /* the client that hears of it */
    uint32_t ulCount;
    CALL_S_FORWARD_RESULT_ENTRY astEntry[24];
} CALL_S_FORWARD_RESULT;

typedef struct CALL_S_ACB_CALL_INFO { /* CALL_E_EVT_CALL_ACBCALL_REQ has the bare number as text instead */
    uint32_t ulSipAccountID;
    char acRemoteNum[256];
} CALL_S_ACB_CALL_INFO;

/* Holds a single entry, with neither a count nor a mark for the last one. */
typedef struct CALL_S_ACB_ENTRY { /* CALL_E_EVT_CALL_ACB_LIST_NOTIFY */
    uint32_t ulType;
    char acNumber[256];
    uint32_t ulState;
} CALL_S_ACB_ENTRY;

typedef struct CALL_S_SCA_LINE_INFO { /* CALL_E_EVT_CALL_CALLINFO_NOTIFY */
    uint32_t ulSipAccountID;
    uint32_t ulAppearanceIndex;
    uint32_t ulAppearanceState;
    uint32_t enOriginateType;
    char acDisplayName[256];
    char acDisplayNum[256];
} CALL_S_SCA_LINE_INFO;

typedef struct CALL_S_PAGING_INFO { /* CALL_E_EVT_PAGING_INCOMING */
    char acGroupName[256];
    char acGroupNum[256];
} CALL_S_PAGING_INFO;

/* ---- Features that a server switches ---- */

/* CALL_E_EVT_NEW_CONFIG with 2 as its second number */
enum CALL_E_FEATURE_EVT {
    /* The numbers run on from 1 without gaps, so a kind inserted in the middle would renumber all
       that follow it. Add new ones at the end. */
    CALL_E_FEATURE_EVT_DND = 1,
    CALL_E_FEATURE_EVT_CALL_WAIT,
    CALL_E_FEATURE_EVT_FORWARD_UNCONDITIONAL, /* the next ones: to a number, then to the voice mailbox */
    CALL_E_FEATURE_EVT_FORWARD_ONBUSY,
    CALL_E_FEATURE_EVT_FORWARD_NOREPLY,
    CALL_E_FEATURE_EVT_FORWARD_OFFLINE,
    /* The four voice mailbox kinds repeat the conditions of the four forwarding kinds in the same
       order, each 4 higher: unconditional is 3 and 7, offline is 6 and 10. */
    CALL_E_FEATURE_EVT_VOICEMAIL_UNCONDITIONAL,
    CALL_E_FEATURE_EVT_VOICEMAIL_ONBUSY,
    CALL_E_FEATURE_EVT_VOICEMAIL_NOREPLY,
    CALL_E_FEATURE_EVT_VOICEMAIL_OFFLINE,
    CALL_E_FEATURE_EVT_PAGING,
    CALL_E_FEATURE_EVT_LINE,
    CALL_E_FEATURE_EVT_VOICEMAIL_NUMBER,
    CALL_E_FEATURE_EVT_RECORD,
    CALL_E_FEATURE_EVT_TURN_NUMBER,
    /* This is 16 and not the highest value. The kinds after it go up to 20, so it can't serve as a
       count or as the bound of a loop. */
    CALL_E_FEATURE_EVT_END, /* of what the server had to say */
    CALL_E_FEATURE_EVT_RIGHTS,
    CALL_E_FEATURE_EVT_VOICEMAIL_RIGHT,
    CALL_E_FEATURE_EVT_BATCH, /* its parts came before it */
    CALL_E_FEATURE_EVT_CENTREX_NUMBER
};

/* A tagged union: enType says which member of data was filled. Read enType first and then only the
   member named for it, as all members start at the same offset, 4. */
typedef struct CALL_S_FEATURE_EVT_ATTR {
    uint32_t enType; /* CALL_E_FEATURE_EVT */
    union {
        uint32_t ulValue; /* DND, CALL_WAIT, RECORD (1: by this telephone), END */
        struct {
            uint32_t bOn;
            char acNumber[256];
        } stForward;                            /* FORWARD_..., VOICEMAIL_... */
        /* The ten slots set the size of the union: 4364 bytes in all less 4 for enType leaves
           4360, or 436 a slot, while the longest text takes 3072. If CALL_S_CFG_PAGING changes its
           size, the size assert below fails. */
        struct CALL_S_CFG_PAGING astPaging[10]; /* PAGING: by slot */
        struct {
            char acDevice[128];
            uint32_t enLineType; /* 1 normal, 2 shared, 3 intercom */
            char acRemoteNumber[128];
            char acLabel[128];
            uint32_t ulCallsPerLine;
        } stLine;          /* LINE */
        char acText[3072]; /* VOICEMAIL_NUMBER, TURN_NUMBER, CENTREX_NUMBER, RIGHTS: a list; BATCH: as it came */
        struct {
            /* Keeps bRight 256 bytes into the union. Without it the flag would move to the start,
               where bOn of stForward lies. */
            char acUnused[256];
            uint32_t bRight;
        } stVoicemail; /* VOICEMAIL_RIGHT */
    } data;
} CALL_S_FEATURE_EVT_ATTR;

/* ---- Messages and presence ---- */

typedef struct CALL_S_MSG_SUMMARY {
    int32_t enType;
    uint32_t ulNewMsg;
    uint32_t ulOldMsg;
    uint32_t ulNewUrgentMsg;
    uint32_t ulOldUrgentMsg;
    char acAccount[256];
    char acText[256];
} CALL_S_MSG_SUMMARY;

typedef struct CALL_S_MSG_WAIT_INFO { /* CALL_E_EVT_SIPACCOUNT_WMI */
    uint32_t ulCount;
    /* Ten summaries of 532 bytes each, with ulCount before them and ulReserved after them, give 4
       + 5320 + 4 = 5328 bytes. */
    CALL_S_MSG_SUMMARY astSummary[10];
    uint32_t ulReserved;
} CALL_S_MSG_WAIT_INFO;

typedef struct CALL_S_UM_MSG { /* CALL_E_EVT_UM_MSG_NOTIFY */
    uint32_t MsgType;          /* 0 instant message, 1 system message */
    uint32_t ulAccountID;
    /* The content itself stands at the end of the record, behind fifteen texts of 256 bytes, at
       offset 12 + 15 * 256 = 3852. It has room for 4096 bytes, terminator included if there is
       one. */
    uint32_t ulContentLen;
    char acFromUserNum[256];
    char acSrcPrority[256];
    char acHasAttachment[256];
    char acHistoryMsgNotify[256];
    char acLocalMsgID[256];
    char acMsgSvcType[256];
    char MsgSort[256];
    char acMsgExtNs[256];
    char acValidTime[256];
    char acSubmitTime[256];
    char acAnonMsg[256];
    char acImdnNs[256];
    char acReserved[256];
    char acContentType[256];
    char acContentTransferEncoding[256];
    char acContent[4096];
} CALL_S_UM_MSG;

typedef struct CALL_S_MEETING_MSG { /* CALL_E_EVT_MEETING_MSG_NOTIFY */
    /* Times and codes are text like everything else here. With char fields alone there is no
       padding, and the size is the plain sum of the arrays, 2688. */
    char meeting_topic[256];
    char meeting_time[64];
    char converner[64];
    char attendee[1280];
    char host[64];
    char host_id[64];
    char conf_id[128];
    char access_number[64];
    char security_code[64];
    char start_data[64];
    char validity_peroid_data[64];
    char content[512];
} CALL_S_MEETING_MSG;

/* An enum constant can be an array bound in both C and C++, whereas a const int can't be one for a
   struct member in C. */
enum { CALL_D_ONLINE_STATES_AT_ONCE = 30 };

/* Made of bytes only, so an entry takes exactly 259 bytes and the next one follows without
   padding. Adding a wider number would change that distance. */
typedef struct CALL_S_ONLINE_STATE {
    char acNumber[256];
    uint8_t ucState; /* 0 offline, 1 online, 2 busy, 3 away, 4 do not disturb */
    /* Part of the distance between entries: without these two bytes the second entry would start
       257 bytes after the first instead of 259. */
    uint8_t aucReserved[2];
} CALL_S_ONLINE_STATE;

/* As long as its entries; what doesn't fit into one event follows in the next. */
typedef struct CALL_S_ONLINE_STATE_CHUNK { /* CALL_E_EVT_ONLINESTATE_NOTIFY_INFO */
    uint32_t ulErrorCode;
    /* An answer can be spread over several events, so a receiver collects entries until this is
       set and not just until the first event has arrived. */
    uint32_t bIsLast;
    /* Gives the length of the event: 10 + usCount * 259 bytes, so 528 for two entries and 7780 for
       the full 30. Copying sizeof the record from a shorter event would read beyond its data. */
    uint16_t usCount;
    /* Starts at offset 10, directly behind the 16-bit count. That works because the entries hold
       only bytes and need no alignment. */
    CALL_S_ONLINE_STATE astState[CALL_D_ONLINE_STATES_AT_ONCE];
} CALL_S_ONLINE_STATE_CHUNK;

typedef struct CALL_S_CONTACT_INFO { /* CALL_E_EVT_CONTACT_INFO */
    uint32_t index;
    char staff_account[128];
    char person_name[128];
    uint32_t sex;
    char staffno[32];
    /* The first of twelve fields of 33 bytes, counting the six of officephone. Together they take
       396 bytes, a multiple of 4, which is why state lands on 1588 without padding. Changing the
       length of one of them can add padding there. */
    char ip_num[33];
    char dept_name[256];
    char title[128];
    char cell_phone[33];
    char seat_phone[33];
    char other_phone[33];
    char other_phone2[33];
    char homephone[33];
    char officephone[6][33];
    char email[256];
    char address[256];
    uint32_t state;
    char uri_domain[128];
    char avatar_id[144];
    int32_t linkage_state;
} CALL_S_CONTACT_INFO;

/* ---- Accounts and servers ---- */

typedef struct CALL_S_NET_ADDRESS { /* CALL_E_EVT_NETADDR_NOTIFY_INFO: an address book's server */
    int32_t enEuaType;
    char acAddress[512];
    char acUserName[256];
    /* The password is an array of uint8_t with its own length, so take its end from here and not
       from a terminator. No more than 256 bytes fit. */
    uint32_t ulPasswordLen;
    uint8_t aucPassword[256];
    char acFilePath[256];
    char acDnValue[256];
    char acVersion[256];
    /* These servers come one per event, and this flag marks the end of the series. */
    uint32_t bIsLast;
} CALL_S_NET_ADDRESS;

typedef struct CALL_S_FORCE_UNREG_INFO { /* CALL_E_EVT_FORCEUNREG_INFO */
    uint32_t bIsKickOff;
    /* Zero means IPv6 here, but IPv4 in CALL_S_GK_ADDR. Code that handles both records can't share
       one test. The address starts right after this byte, at offset 5. */
    uint8_t ucIpType; /* 0 IPv6, otherwise IPv4 */
    uint8_t aucAddress[16];
} CALL_S_FORCE_UNREG_INFO;

typedef struct CALL_S_ACCESS_NUM { /* CALL_E_EVT_ACCESSNUM_NOTIFY_INFO */
    char acAccessNum[256];
    char acSecondNum[256];
    uint32_t ulReserved;
} CALL_S_ACCESS_NUM;

typedef struct CALL_S_VMR_INFO { /* CALL_E_EVT_VMR_NOTIFY_INFO: a virtual meeting room */
    /* The three texts take 129 + 33 + 33 = 195 bytes, so one byte of padding precedes ulType at
       196. The odd lengths leave 128 and 32 characters plus a terminator. */
    char acAccessNum[129];
    char acChairmanPwd[33];
    char acGuestPwd[33];
    uint32_t ulType;
    uint32_t ulReserved;
} CALL_S_VMR_INFO;

typedef struct CALL_S_AD_AUTH_RESULT { /* CALL_E_EVT_AD_AUTH_RESULT */
    uint32_t ulResult;
    char acSipNumber[256];
    char acSipPassword[256];
} CALL_S_AD_AUTH_RESULT;

typedef struct CALL_S_PORTAL_TOKEN_INFO { /* CALL_E_EVT_KEPLO_TOKEN_REFRESH */
    char acToken[256];
    char acAddressBookServer[256];
    char acGroupServer[256];
    char acUserName[256];
    uint32_t ulExpiry;
} CALL_S_PORTAL_TOKEN_INFO;

typedef struct CALL_S_TERMINAL_LABEL { /* how a conference of H.323 names a telephone */
    uint8_t ucT;
    uint8_t ucM;
} CALL_S_TERMINAL_LABEL;

typedef struct CALL_S_DATA_START_ERROR { /* CALL_E_EVT_DATA_START_ERR */
    uint32_t ulError;                    /* 0 to 6; 1 also when nobody answered */
} CALL_S_DATA_START_ERROR;

typedef struct CALL_S_GK_ADDR { /* CALL_E_EVT_AUTO_GK_INFO, CALL_E_EVT_ALT_GK_INFO */
    /* Zero means IPv4 here, the reverse of ucIpType in CALL_S_FORCE_UNREG_INFO. The address field
       always has the 16 bytes that IPv6 needs; an IPv4 address fills four of them. */
    uint32_t enIpType;          /* 0 IPv4 */
    uint8_t aucAddress[16];
} CALL_S_GK_ADDR;

/* ---- Sound, picture and their quality ---- */

typedef struct CALL_S_REFRESH_VIEW { /* CALL_E_EVT_REFRESH_VIEW */
    uint32_t ulCallID;
    uint32_t enMediaType;
    uint32_t enViewEvent;
} CALL_S_REFRESH_VIEW;

typedef struct CALL_S_DECODE_SUCCESS { /* CALL_E_EVT_DECODE_SUCCESS */
    uint32_t ulCallID;
    uint32_t enMediaType;
} CALL_S_DECODE_SUCCESS;

typedef struct CALL_S_NET_QUALITY { /* CALL_E_EVT_NET_QUALITY_CHANGE */
    uint32_t ulCallID;
    uint32_t ulError;
    uint32_t ulLevel;
    uint32_t ulReserved;
} CALL_S_NET_QUALITY;

typedef struct CALL_S_NET_INFO { /* CALL_E_EVT_STATISTIC_NETINFO, CALL_E_EVT_VIDEO_STATISTIC_NETINFO */
    /* Two events share this record and no field tells them apart, so the event's number must
       decide whether the figures belong to sound or picture. */
    uint32_t ulCallID;
    uint32_t ulLost;
    uint32_t ulDelay;
    uint32_t ulJitter;
    uint32_t ulSendLost;
    uint32_t ulSendDelay;
    uint32_t ulSendJitter;
} CALL_S_NET_INFO;

typedef struct CALL_S_LOCAL_QOS_INFO { /* CALL_E_EVT_STATISTIC_LOCAL_QOS */
    uint32_t ulCallID;
    float fRecvMos;
    uint32_t ulRecvJBLost;
    uint32_t ulRecvNetLost;
    uint32_t ulRecvJitter;
    uint32_t ulRecvDelay;
    uint32_t ulRecvRtpLost;
    /* The sending side has fewer figures than the receiving side: nothing here matches
       ulRecvNetLost, ulRecvDelay or ulRecvRtpLost. */
    float fSendMos;
    uint32_t ulSendJBLost;
    uint32_t ulSendJitter;
    char acCodec[64];
} CALL_S_LOCAL_QOS_INFO;

typedef struct CALL_S_VIDEO_OPERATION { /* CALL_E_EVT_VIDEO_OPERATION */
    uint32_t ulCallID;
    uint32_t ulOperation;
    uint32_t ulRender;
    uint32_t ulType;
} CALL_S_VIDEO_OPERATION;

typedef struct CALL_S_VIDEO_QUALITY { /* CALL_E_EVT_VIDEO_QUALITY */
    uint32_t ulCallID;
    uint32_t ulError;
    uint32_t ulLevel;
    uint32_t ulSipAccountID;
} CALL_S_VIDEO_QUALITY;

typedef struct CALL_S_FRAME_SIZE { /* CALL_E_EVT_VIDEO_FRAMESIZE_CHANGE, CALL_E_EVT_DATA_FRAMESIZE_CHANGE */
    /* Shared by the video and the data event. Only the event's number says which picture changed
       its size. */
    uint32_t ulCallID;
    uint32_t ulWidth;
    uint32_t ulHeight;
} CALL_S_FRAME_SIZE;

typedef struct CALL_S_LOGIC_CHANNEL_INFO { /* CALL_E_EVT_CHAN */
    /* The value 3 is left out, so the numbers are not a dense range to index a table of four with. */
    uint32_t enMediaType;                  /* 0 audio, 1 video, 2 presentation, 4 wireless presentation */
    uint32_t enCoderType;                  /* 0 encoder, 1 decoder */
    uint32_t enAction;                     /* 0 opened, 1 closed */
} CALL_S_LOGIC_CHANNEL_INFO;

typedef struct CALL_S_VQM_REPORT { /* CALL_E_EVT_VQM_DIAGNOSES_REPORT */
    uint32_t ulFirst;
    uint32_t ulSecond;
} CALL_S_VQM_REPORT;

typedef struct CALL_S_VOLUME_SCALE { /* CALL_E_EVT_VOLUMESCALE_CHANGE_NTF */
    uint32_t ulValue;
    float fScale;
} CALL_S_VOLUME_SCALE;

typedef struct CALL_S_QOS_BASE_INFO { /* CALL_E_EVT_QOS_BASE_INFO */
    char acLocalAddr[16];
    uint32_t ulAddrType;
    /* Fills the gap between the address type, which ends at 20, and acVersion at 32. */
    uint8_t aucReserved[12];
    char acVersion[128];
    char acSecondVersion[128];
} CALL_S_QOS_BASE_INFO;

typedef struct CALL_S_SERVER_AUDIO_NETINFO { /* CALL_E_EVT_SERVER_AUDIO_NETINFO_REPORT */
    uint32_t ulLost;
    uint32_t ulDelay;
    uint32_t ulJitter;
    char acText[256];
} CALL_S_SERVER_AUDIO_NETINFO;

typedef struct CALL_S_LISTEN_ADDRESS { /* CALL_E_EVT_LISTEN_LOCAL_AUDIO */
    /* Raw bytes and not text, so don't print them or measure them as a string. */
    uint8_t aucAddress[24];
} CALL_S_LISTEN_ADDRESS;

typedef struct CALL_S_MEDIA_ERROR_INFO { /* CALL_E_EVT_MEDIA_ERROR_INFO */
    uint32_t ulCallID;
    uint32_t ulMediaType;
    uint32_t ulErrorType;
} CALL_S_MEDIA_ERROR_INFO;

typedef struct CALL_S_AUDIO_OPERATE_RESULT { /* CALL_E_EVT_AUDIO_OPERATE_RES */
    /* Holds the first four bytes, so that acDevName starts at offset 4. */
    uint32_t ulReserved;
    char acDevName[256];
    uint32_t ulOperationType;
    uint32_t ulValue; /* mute flag, volume or gain, by the type */
} CALL_S_AUDIO_OPERATE_RESULT;

typedef struct CALL_S_DEVICE_ENTRY {
    /* Three bytes of padding follow, which makes an entry 4 + 4 + 256 = 264 bytes. */
    uint8_t ucIndex;
    uint32_t ulOrientation;
    char acName[256];
} CALL_S_DEVICE_ENTRY;

/* Bounds the input, output and capture lists alike. Raising it lengthens both list records, for
   instance the audio one by 528 bytes for each further device. */
enum { CALL_D_MAX_DEVICES = 10 };

typedef struct CALL_S_AUDIO_DEVICE_LIST { /* CALL_E_EVT_AUDIO_DEVICE_CHANGED */
    uint8_t ucInputNum;
    uint8_t ucOutputNum;
    /* Two counts and two reserved bytes fill the 4 bytes before the first entry. The whole is 4 +
       20 * 264 = 5284 bytes. */
    uint8_t aucReserved[2];
    CALL_S_DEVICE_ENTRY astInput[CALL_D_MAX_DEVICES];
    CALL_S_DEVICE_ENTRY astOutput[CALL_D_MAX_DEVICES];
} CALL_S_AUDIO_DEVICE_LIST;

typedef struct CALL_S_VIDEO_DEVICE_LIST { /* CALL_E_EVT_VIDEO_DEVICE_CHANGED */
    uint8_t ucCaptureNum;
    uint8_t aucReserved[3];
    CALL_S_DEVICE_ENTRY astCapture[CALL_D_MAX_DEVICES];
} CALL_S_VIDEO_DEVICE_LIST;

/* ---- Server conferences ---- */

typedef struct CALL_S_SERVERCONF_INCOMING_CALL { /* CALL_E_EVT_SERVERCONF_INCOMING */
    uint32_t ulConfID;
    uint32_t ulConfType;
    uint32_t ulCallID;
    uint32_t ulSipAccountID;
    char acRemoteNum[256];
    char acRemoteName[256];
    char acRemoteNumTel[256];
    char acRemoteNameTel[256];
    char acGroupUri[256];
    char acConfIndex[256];
    uint32_t bIsAutoAnswer;
    uint32_t ulAutoAnswerTime;
    uint32_t bIsShareLine;
    uint32_t ulSCALineID;
    uint32_t ulBossLineID;
    char acBossNum[256];
    uint32_t enTopology;
    uint32_t enCallType;
} CALL_S_SERVERCONF_INCOMING_CALL;

typedef struct CALL_S_SERVERCONF_CREATE_RESULT { /* CALL_E_EVT_SERVERCONF_CREATE_RESULT */
    uint32_t ulConfID;
    /* Keeps ulMediaType at offset 8; dropping it would shift that field and the pass code. */
    uint32_t ulReserved;
    uint32_t ulMediaType;
    char acPassCode[52];
} CALL_S_SERVERCONF_CREATE_RESULT;

typedef struct CALL_S_SERVERCONF_CONNECT_RESULT { /* CALL_E_EVT_SERVERCONF_CONNECT_RESULT */
    uint32_t ulConfID;
    uint32_t ulCallID;
    uint32_t ulResult;
    uint32_t ulMediaType;
    uint32_t enTopology;
} CALL_S_SERVERCONF_CONNECT_RESULT;

typedef struct CALL_S_ONEKEY_CONF_RESULT { /* CALL_E_EVT_SERVERCONF_CONNECT_ONEKEY_TO_CONF_RESULT */
    /* The fields follow the order of CALL_S_SERVERCONF_CONNECT_RESULT but without the leading
       ulConfID, so each lies 4 bytes earlier and the two records can't stand in for each other. */
    uint32_t ulCallID;
    uint32_t ulResult;
    uint32_t ulMediaType;
    uint32_t enTopology;
} CALL_S_ONEKEY_CONF_RESULT;

typedef struct CALL_S_SERVERCONF_SUBJECT { /* CALL_E_EVT_SERVERCONF_SUBJECT */
    uint32_t ulConfID;
    char acSubject[1024];
} CALL_S_SERVERCONF_SUBJECT;

typedef struct CALL_S_DATACONF_PARAM { /* CALL_E_EVT_SERVERCONF_DATACONF_PARAM */
    uint32_t ulConfID;
    /* Compare with CALL_D_INVALID_ID before looking up a call by this number. */
    uint32_t ulCallID; /* CALL_D_INVALID_ID: none */
    int32_t role;
    char data_conf_id[32];
    char auth_key[32];
    char pass_code[256];
    char cm_addr[64];
    char group_uri[256];
    char conf_type[21];
    char char_man[32];
    /* Lies at the odd offset 705 because conf_type has 21 bytes. The assert on this offset catches
       a change in the length of any text before it. */
    int8_t be_p2p_data_conf;
    char acText[3][256];
    /* The three texts end at 1474, so two bytes of padding bring this to 1476. */
    uint32_t aulWord[2];
    char acLastText[256];
} CALL_S_DATACONF_PARAM;

typedef struct CALL_S_SPEAKER {
    char acName[72];
    int32_t alValue[3];
} CALL_S_SPEAKER;

typedef struct CALL_S_CONF_SPEAKER { /* CALL_E_EVT_SERVERCONF_ADDRESSOR, CALL_E_EVT_CONF_SPEAKER_IND */
    char acSpeakerNum[256];
    char acSecondText[256];
    /* Each speaker takes 72 + 3 * 4 = 84 bytes, and two of them after the 512 bytes of text make
       680. There is no count of how many are in use. */
    CALL_S_SPEAKER astSpeaker[2];
} CALL_S_CONF_SPEAKER;

typedef struct CALL_S_BETRANSFER_TO_CONF { /* CALL_E_EVT_SERVERCONF_BETRANSFERTOCONF */
    uint32_t ulConfID;
    uint32_t ulCallID;
    char acGroupUri[256];
    char acConfIndex[256];
    uint32_t ulMediaType;
    int32_t enTopology;
    /* Nothing follows these bytes, but they belong to the size of 788 that is asserted below. */
    uint8_t aucReserved[260];
} CALL_S_BETRANSFER_TO_CONF;

typedef struct CALL_S_TRANSFER_TO_CONF_RESULT { /* CALL_E_EVT_SERVERCONF_TRANSFERTOCONF_SUCCESS, _FAILED */
    uint32_t ulConfID;
    uint32_t ulCallID;
    /* Success and failure use the same record, and this result comes with both. */
    uint32_t ulResult;
} CALL_S_TRANSFER_TO_CONF_RESULT;

typedef struct CALL_S_DOUBLE_STREAM_STATUS { /* CALL_E_EVT_SERVERCONF_VIDEOCONF_JOINCHANNEL */
    char acAttendeeNum[256];
    uint32_t ulWidth;
    uint32_t ulHeight;
    uint32_t enChannel;
    uint32_t bIsDoubleStream;
    uint32_t bIsSelfLowStream;
    uint32_t bIsFlowControl;
} CALL_S_DOUBLE_STREAM_STATUS;

typedef struct CALL_S_CONF_LIST_PAGE { /* CALL_E_EVT_GET_MEETING_CONF_RESULT */
    uint32_t ulCount;
    uint32_t ulTotal;
    /* The entries are carried as bytes with no type given here. The array starts at offset 8 and
       brings the page to 18848 bytes, whatever ulCount says. */
    uint8_t aucEntries[18840];
} CALL_S_CONF_LIST_PAGE;

typedef struct CALL_S_CONF_LIST_INFO { /* CALL_E_EVT_CONF_LIST_NOTIFY_INFO */
    uint32_t ulResult;
    uint16_t usCount;
    /* Starts at offset 6, behind a 16-bit count, so it isn't aligned for 32-bit numbers. Copy such
       values out instead of reading them through a cast pointer. Two bytes of padding follow
       before ulReserved at 3976. */
    uint8_t aucEntries[3968];
    uint32_t ulReserved;
} CALL_S_CONF_LIST_INFO;

/* ---- A PC and a desk phone on one account ---- */

typedef struct CALL_S_JOINT_CMD_INFO { /* CALL_E_EVT_TO_UI_JOINT_* */
    uint32_t ulSipAccountID;
    uint32_t ulCallID;
    /* From here on the layout differs from CALL_S_JOINT_MSCONF_INFO, which has ulConfID at this
       offset, although both begin with account and call. */
    uint32_t ulTransferSourceID;
    uint32_t ulConfID;
    uint32_t ulLineID;
    int32_t enCommand;
    char acCallNum[256];
    uint32_t ulCallNumLen;
    uint32_t ulResult;
    char acConfID[32]; /* of a conference that the phone is to enter */
    char acConfPwd[32];
} CALL_S_JOINT_CMD_INFO;

typedef struct CALL_S_JOINT_MSCONF_INFO { /* CALL_E_EVT_TO_UI_JOINT_JOINMSCONF */
    uint32_t ulSipAccountID;
    uint32_t ulCallID;
    uint32_t ulConfID;
    uint32_t ulMediaType;
    int32_t enTopology;
    /* This conference ID has 256 bytes, while acConfID of CALL_S_JOINT_CMD_INFO has only 32. A
       long one doesn't fit when copied from here to there. */
    char acAccessConfID[256];
} CALL_S_JOINT_MSCONF_INFO;

#ifdef __cplusplus
/* These asserts pin the layout with the compiler's normal alignment. They are compiled in C++
   only, so a build that includes this header from C alone checks nothing. Some records have none,
   such as CALL_S_MODIFY_VIDEO_RESULT, and a change to those passes unnoticed. */
static_assert(sizeof(CALL_S_SESSION_MODIFIED) == 620 && offsetof(CALL_S_SESSION_MODIFIED, aulSvcLable) == 592, "");
static_assert(sizeof(CALL_S_SESSION_CODEC) == 44 && sizeof(CALL_S_HISTORY_INFO) == 644, "");
static_assert(sizeof(CALL_S_REMOTE_PARTY) == 320 && sizeof(CALL_S_CTD_BINDNO_LIST) == 16916, "");
static_assert(sizeof(CALL_S_IMS_CONF_INFO) == 1284 && sizeof(CALL_S_IPT_RESULT) == 264, "");
static_assert(sizeof(CALL_S_FORWARD_RESULT) == 6736 && sizeof(CALL_S_ACB_ENTRY) == 264, "");
static_assert(sizeof(CALL_S_SCA_LINE_INFO) == 528 && sizeof(CALL_S_MSG_WAIT_INFO) == 5328, "");
/* The offset is that of the record, union included: 4 for enType, then 128 + 4 + 128 for the
   fields of stLine before acLabel, which gives 264. */
static_assert(sizeof(CALL_S_FEATURE_EVT_ATTR) == 4364 && offsetof(CALL_S_FEATURE_EVT_ATTR, data.stLine.acLabel) == 264,
              "");
static_assert(sizeof(CALL_S_UM_MSG) == 7948 && sizeof(CALL_S_MEETING_MSG) == 2688, "");
/* Together the two checks rule out padding inside an entry and before the first one, which the
   length of 10 + usCount * 259 relies on. */
static_assert(sizeof(CALL_S_ONLINE_STATE) == 259 && offsetof(CALL_S_ONLINE_STATE_CHUNK, astState) == 10, "");
static_assert(sizeof(CALL_S_NET_ADDRESS) == 1804 && sizeof(CALL_S_FORCE_UNREG_INFO) == 24, "");
static_assert(sizeof(CALL_S_ACCESS_NUM) == 516 && sizeof(CALL_S_VMR_INFO) == 204, "");
static_assert(sizeof(CALL_S_AD_AUTH_RESULT) == 516 && sizeof(CALL_S_PORTAL_TOKEN_INFO) == 1028, "");
static_assert(sizeof(CALL_S_GK_ADDR) == 20 && sizeof(CALL_S_NET_INFO) == 28, "");
static_assert(sizeof(CALL_S_LOCAL_QOS_INFO) == 104 && sizeof(CALL_S_QOS_BASE_INFO) == 288, "");
static_assert(sizeof(CALL_S_SERVER_AUDIO_NETINFO) == 268 && sizeof(CALL_S_DEVICE_ENTRY) == 264, "");
static_assert(sizeof(CALL_S_AUDIO_DEVICE_LIST) == 5284 && sizeof(CALL_S_VIDEO_DEVICE_LIST) == 2644, "");
static_assert(sizeof(CALL_S_SERVERCONF_INCOMING_CALL) == 1836 && sizeof(CALL_S_SERVERCONF_CREATE_RESULT) == 64, "");
static_assert(sizeof(CALL_S_DATACONF_PARAM) == 1740 && offsetof(CALL_S_DATACONF_PARAM, be_p2p_data_conf) == 705, "");
static_assert(sizeof(CALL_S_CONF_SPEAKER) == 680 && sizeof(CALL_S_BETRANSFER_TO_CONF) == 788, "");
static_assert(sizeof(CALL_S_DOUBLE_STREAM_STATUS) == 280 && sizeof(CALL_S_CONF_LIST_PAGE) == 18848, "");
static_assert(sizeof(CALL_S_CONF_LIST_INFO) == 3980 && sizeof(CALL_S_JOINT_MSCONF_INFO) == 276, "");
static_assert(sizeof(CALL_S_JOINT_CMD_INFO) == 352, "");
static_assert(sizeof(CALL_S_CONTACT_INFO) == 1868 && offsetof(CALL_S_CONTACT_INFO, state) == 1588, "");
#endif

#endif
