/* Calls: placing, answering, ending and steering them. */
#ifndef ZAN_CALL_CALLS_H
#define ZAN_CALL_CALLS_H

#include <stddef.h>
#include <stdint.h>

#include "export.h"
#include "media_records.h"

/* An id that names nothing. */
#define CALL_D_INVALID_ID 0xFFFFFFFFu

enum CALL_E_CALL_TYPE { CALL_E_CALL_TYPE_AUDIO = 0, CALL_E_CALL_TYPE_VIDEO = 1, CALL_E_CALL_TYPE_BUTT = 2 };

enum CALL_E_PROTOCOL { CALL_E_PROTOCOL_SIP = 0, CALL_E_PROTOCOL_H323 = 1, CALL_E_PROTOCOL_AUTO = 2 };

enum CALL_E_CALL_STATE {
    CALL_E_CALL_STATE_IDLE = 0,
    CALL_E_CALL_STATE_IN = 1,
    CALL_E_CALL_STATE_OUT = 2,
    CALL_E_CALL_STATE_LIVE = 3,
    CALL_E_CALL_STATE_HOLD = 4,
    CALL_E_CALL_STATE_END = 5
};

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
    uint32_t ulConfMediaType; /* bits: 2 video, 4 data */
    uint32_t enConfTopology;  /* 3: not set */
    uint32_t bIsEmergencyCall;
    uint32_t bIsSvcCall;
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
static_assert(sizeof(CALL_S_CALL_STATE_INFO) == 1044 && offsetof(CALL_S_CALL_STATE_INFO, ulReasonCode) == 816);
static_assert(offsetof(CALL_S_CALL_INFO, acBossNum) == 2100 && offsetof(CALL_S_CALL_INFO, acLocalAddr) == 2884);
static_assert(offsetof(CALL_S_CALL_INFO, acConfText) == 4024 && sizeof(CALL_S_CALL_INFO) == 4160);
static_assert(sizeof(call_s_call_params) == 536 && sizeof(CALL_S_GROUP_RING) == 512);
#endif

#endif
