/* What a login at a portal brings: the data of CALL_E_EVT_NEW_CONFIG with the data type 1. Passwords and PINs stay with
   the service, their places are empty. */
#ifndef ZAN_CALL_PORTAL_RECORDS_H
#define ZAN_CALL_PORTAL_RECORDS_H

#include <stddef.h>
#include <stdint.h>

#include "config_records.h"

typedef struct SR_S_INF_RIGHTS { /* the features of the account, and their numbers */
    char funcId[256];            /* rights, a character for each */
    char MemberFeatureFlag[256]; /* what is switched on */
    char acForwardAlways[256];
    char acForwardNoReply[256];
    char acForwardBusy[256];
    char acForwardOffline[256];
    char acPcNumber[256];    /* of the paired PC client */
    char acJointNumber[256]; /* of the paired phone */
    char acStaffID[256];
    char acIntercomNumber[256];
    char acEnterpriseControl[256];
    uint32_t ulControlCFU; /* 1: the user may change the forwarding of all calls */
    uint32_t ulControlCFUOfMessage;
    char acAbbreviatedDialCode[32];
    uint32_t ulMobilityStatus;
    uint32_t ulAutoLogoutTime;
    uint32_t ulReserved1;
    char acMailboxNumber[256];
    char acPIN[256]; /* always empty */
    uint32_t ulReserved2;
    uint32_t ulCallLimitType;
    char acCallLimitCode[256];
    uint32_t ulTLSPolicy;
    uint32_t ulSRTPPolicy;
    uint8_t aucReserved[192];
    uint32_t ulHotLineDelay;
    char acHotLineNumber[128];
    char acTurnToMobile[256];
} SR_S_INF_RIGHTS;

/* Some addresses begin with http:// or https:// */
typedef struct CALL_S_CFG_SERVER SR_S_AA_SERVER;

typedef struct SR_S_AA_LOGININFO { /* who the user is, and the servers of the account */
    char acSipDomain[256];
    char acUcAccount[256];
    char acConfPassword[256]; /* always empty */
    char acFullNumber[256];
    char acPgmMainNumber[256];
    char acCorporationID[64];
    char acPhysicalLocation[512];
    char acUserNumber[256];
    char acSipPassword[256]; /* always empty */
    SR_S_AA_SERVER stMaster;
    SR_S_AA_SERVER stSlave;
    SR_S_AA_SERVER stLocal;
    SR_S_AA_SERVER stSouthAP;
    SR_S_AA_SERVER stNorthAP;
    SR_S_AA_SERVER stVoicemail;
    SR_S_AA_SERVER stVoicemailBackup;
    uint32_t bPortalHttps;
    SR_S_AA_SERVER stPortal;
    SR_S_AA_SERVER stPortalBackup;
} SR_S_AA_LOGININFO;

typedef struct SR_S_AA_SERVICECODE { /* what is dialled to switch a feature on and off; a 2 marks the same code again */
    char sPrivateActiveCode[32];
    char sPrivateDeactiveCode[32];
    char sCFBActive[32];
    char sCFBDeactive[32];
    char sCFNActive[32];
    char sCFNDeactive[32];
    char sCFUActive[32];
    char sCFUDeactive[32];
    char sCFOActive[32];
    char sCFODeactive[32];
    char sDNDActive[32];
    char sDNDDeactive[32];
    char sCFBVoiceMailActive[32];
    char sCFBVoiceMailDeactive[32];
    char sCFNVoiceMailActive[32];
    char sCFNVoiceMailDeactive[32];
    char sCFUVoiceMailActive[32];
    char sCFUVoiceMailDeactive[32];
    char sCFOVoiceMailActive[32];
    char sCFOVoiceMailDeactive[32];
    char sTurnPhoneAcc[256];
    char sACBActive[32];
    char sACBDeactive[32];
    char sACBActive2[32];
    char sACBDeactive2[32];
    char sCallParkCode[32];
    char sCallRetrieveCode[32];
    char sGroupPickupCode[32];
    char sDesignatedPickupPrefix[32];
    char sVoiceMailAccessCode[256];
    char OneNumberActive[32];
    char OneNumberDeactive[32];
    char sAlertSilenceActive[32];
    char sAlertSilenceDeactive[32];
    char sPrivateActiveCode2[32];
    char sPrivateDeactiveCode2[32];
    char sDenyFwdCallActive[32];
    char sDenyFwdCallDeactive[32];
    char sAbbreviativeDialActive[32];
    char sAbbreviativeDialDeactive[32];
    char sAbsenceActive[32];
    char sAbsenceDeactive[32];
    char sMcid[32];
    char sPasswdCallLimitActive[32];
    char sPasswdCallLimitDeactive[32];
    char sCallWaitActive[32];
    char sCallWaitDeactive[32];
    char sSNRCode[256];
} SR_S_AA_SERVICECODE;

typedef struct SR_S_AA_SECRETARY {
    uint32_t ulIndex;
    uint32_t ulType;
    char acNumber[256];
    uint32_t ulReserved;
} SR_S_AA_SECRETARY;

typedef struct SR_S_AA_SECRETARY_LIST {
    uint32_t ulHead;
    SR_S_AA_SECRETARY astEntry[24];
} SR_S_AA_SECRETARY_LIST;

typedef struct SR_S_AA_ACB { /* somebody who wants to be called back */
    char acCallee[256];
    uint32_t ulTime;
} SR_S_AA_ACB;

typedef struct SR_S_AA_ACB_LIST {
    uint32_t ulFirst;
    uint32_t ulCount;
    uint32_t ulSecond;
    uint32_t ulReserved;
    SR_S_AA_ACB astEntry[5];
} SR_S_AA_ACB_LIST;

typedef struct SR_S_AA_RESULT {
    SR_S_INF_RIGHTS stRights;
    SR_S_AA_LOGININFO stLogin;
    SR_S_AA_SERVICECODE stCodes;
    uint32_t bBranchNeedsSecurity;
    SR_S_AA_SECRETARY_LIST stSecretaries;
    SR_S_AA_SECRETARY_LIST stSecretaryStations;
    SR_S_AA_ACB_LIST stCallBacks;
    uint32_t ulAddressSearchType;
} SR_S_AA_RESULT;

typedef struct SR_S_AA_LINE_KEY { /* a line key of the user's desk phone */
    uint32_t ulIndex;             /* 1 to 24 */
    uint32_t ulButtonType;
    uint32_t ulCallsPerLine;
    uint32_t bPresent;
    char acNumber[256];
    char acLabel[256];
    char acActionData[256];
    char acCentrexNumber[128];
} SR_S_AA_LINE_KEY;

typedef struct SR_S_AA_DEVICE_INFO {
    SR_S_AA_LINE_KEY astLineKey[24];
    uint32_t aulLineIndex[24]; /* of the keys that are present */
    uint32_t abLineTaken[24];  /* 1: an account of this login */
    uint32_t ulLineCount;
    uint32_t bHasDnd;
    uint32_t ulDnd;
    uint32_t bHasExtensionMobility;
    uint32_t ulExtensionMobility;
} SR_S_AA_DEVICE_INFO;

typedef struct SR_S_AA_NEW_CONFIG { /* CALL_E_EVT_NEW_CONFIG, data type 1 */
    SR_S_AA_RESULT stResult;
    SR_S_AA_DEVICE_INFO stDevice;
} SR_S_AA_NEW_CONFIG;

#ifdef __cplusplus
static_assert(offsetof(SR_S_AA_RESULT, stLogin) == 4232 && offsetof(SR_S_AA_RESULT, stCodes) == 8944, "");
static_assert(offsetof(SR_S_AA_RESULT, stSecretaries) == 11156 && offsetof(SR_S_AA_RESULT, stCallBacks) == 24028, "");
static_assert(sizeof(SR_S_AA_RESULT) == 25348 && sizeof(SR_S_AA_DEVICE_INFO) == 22100, "");
#endif

#endif
