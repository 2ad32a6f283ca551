// What the SIP stack is told about accounts, calls and addresses, and what it tells about a call. Texts hold their
// length and a closing NUL.
#pragma once

#include <array>
#include <cstdint>

#include "common/stream_offer.h"
#include "platform/sip/sip_event_records.h"

namespace zan {

constexpr uint32_t sip_line_count = 24;
constexpr uint32_t sip_server_count = 5;  // primary, three backups, local

enum SipTransport : uint32_t { sip_udp = 0, sip_tcp = 1, sip_tls = 3 };

struct PA_S_IP_ADDR {
    uint32_t enFamily = 0;     // 0 IPv4, 1 IPv6
    uint8_t aucAddr[16] = {};  // network order
};
using SIP_S_IP_ADDR = PA_S_IP_ADDR;

// Where a line's registrar lies; IPv4 as a number of this machine's order.
struct SIP_S_SERVER_ADDR {
    uint32_t enFamily = 0;
    uint32_t ulAddr = 0;
    uint8_t aucAddr6[16] = {};
};

// ---- Lines

struct SIP_S_SERVER {
    char acAddr[256] = {};
    uint16_t usPort = 0;
};

struct SIP_S_ACCOUNT {
    SIP_S_SERVER astServer[sip_server_count];
    SIP_S_SERVER astProxyServer[sip_server_count];
    uint8_t aucDnsSrvSwitch[sip_server_count] = {};
    char aszUserID[256] = {};    // the number
    char aszUserName[256] = {};  // for the digest
    char aszPassword[256] = {};  // enciphered and not used: the clear one is asked for when a server wants it
    char aszDisplayName[256] = {};
    char aszUCAccount[256] = {};
    char aszPGMNumber[256] = {};
    char aszVoicemailNumber[256] = {};
    struct {
        uint32_t ulRegTimeout = 0;      // s a registration lasts
        uint32_t ulRegSendPeriods = 0;  // s between refreshes, and between tries after a failure
        uint32_t ulSubTimeout = 0;
    } szTimeOut;
    uint32_t bUseVppCallID = 0;
    uint32_t bEnableEUASubscribe = 0;
};
static_assert(sizeof(SIP_S_ACCOUNT) == 4400);

struct SIP_S_SGNINFO {
    uint32_t ucSupported100RelFlag : 1 = 0;
    uint32_t ucAllowPRACKFlag : 1 = 0;
    uint32_t ucAllowUPDATEFlag : 1 = 0;
    uint32_t ucAllowSUBSCRIBEFlag : 1 = 0;
    uint32_t ucAllowNOTIFYFlag : 1 = 0;
    uint32_t ucAllowINFOFlag : 1 = 0;
    uint32_t ucAllowREFERFlag : 1 = 0;
    uint32_t ucAllowMESSAGEFlag : 1 = 0;
    uint32_t ucRequire100RelFlag : 1 = 0;  // whoever is called must be able to ring reliably
    char aszUserAgent[32] = {};
    uint32_t ulExpires = 0;
};
static_assert(sizeof(SIP_S_SGNINFO) == 40);

struct SIP_S_SGNMNR {
    uint32_t ulCLIPAlertHeaderPAI : 1 = 0;  // P-Asserted-Identity names the caller before From does
    uint32_t ulUriSchemeTel : 1 = 0;
    uint32_t ulSubSwitch = 0;
    struct {
        uint16_t usStart = 0;
        uint16_t usEnd = 0;
    } stRtpPortRange;
    uint32_t enUserType = 0;  // 1: dialled numbers are marked as telephone numbers
    uint32_t ulPEarlyMedia = 0;
};
static_assert(sizeof(SIP_S_SGNMNR) == 20);

enum SipRecovery : uint32_t {
    returns_to_first_server = 0,  // as soon as it takes the line again
    stays_with_backup = 1,        // until that fails in its turn
};

struct SIP_S_SRVMNR {
    uint32_t enMethod = returns_to_first_server;
    uint32_t enTransMode = sip_udp;   // SipTransport
    uint32_t bTlsNoStandard = 0;      // TLS, but sip: instead of sips: in every address
    uint32_t ulInviteSwitchTime = 0;  // s without an answer before the next server is tried
};

struct SIP_S_STACK_CFG {
    uint32_t ulT1 = 0;
    uint32_t ulT2 = 0;
    char acTLSRootCertPath[256] = {};
    uint32_t bEnableSessionTimer = 0;
    uint32_t ulSessionExpires = 0;     // s
    uint32_t ulSessionUpdateMode = 0;  // 1: refreshed by re-INVITE; else as the far end allows
    uint32_t ulDscpValue = 0;
};

struct SIP_S_PHONE_ENVIR {
    uint32_t ulVersion = 0;
    uint32_t ulNetworkingEnvironment = 0;
    uint32_t ulNetWorkModel = 0;
    uint32_t ulDnsSrvsupport = 0;
};

struct SIP_S_LOCAL_ADDR {
    uint32_t bIPv4 = 0;
    uint32_t bIPv6 = 0;
    uint32_t ulIPv4 = 0;  // network order
    uint32_t ulIPv4Second = 0, ulIPv4Third = 0;
    uint8_t aucIPv6[16] = {};
    uint8_t aucIPv6Gateway[16] = {};
    uint8_t ucIPv6Prefix = 0;
    uint16_t usSipPort = 0;  // UDP, and TCP when it listens
    uint16_t usSipPortAgain = 0;
    uint16_t usReserved = 0;
    uint16_t usTlsPort = 0;
    uint32_t bAllZeroIp = 0;     // listen on every address of the machine
    uint32_t bPortAdaptive = 0;  // a port in use moves up to the next free one
    uint32_t bTlsPortSet = 0;    // the TLS port was configured: listen there; else one is chosen
    uint32_t bTcpListen = 0;
    uint16_t usRtpPortFirst = 0, usRtpPortLast = 0;
    uint32_t ulFirewallMode = 0;
};

// Everything the stack starts with.
struct SIP_S_CONFIG {
    uint32_t bIsTakeLBS = 0;  // tell where this telephone stands in emergency calls
    char acAccessDomain[32] = {};
    char acChassisID[32] = {};
    char acPortID[64] = {};
    char acSystemName[256] = {};
    uint32_t bIsPreOpenChan = 0;
    uint32_t bPreventAttack = 0;
    SIP_S_SGNINFO astSgnInfo[sip_line_count];
    SIP_S_SGNMNR astSgnMnr[sip_line_count];
    SIP_S_SRVMNR astSrvMnr[sip_line_count];
    SIP_S_ACCOUNT astAccount[sip_line_count];
    SIP_S_STACK_CFG SipStackCfg;
    SIP_S_PHONE_ENVIR PhoneEnvir;
    SIP_S_LOCAL_ADDR stLocalAddr;
};

// The registrar that a line uses now.
struct SIP_S_CURRENT_SERVER {
    char acAddr[256] = {};
    uint16_t usPort = 0;
};

// ---- Calls

enum SipCallAim : uint32_t {
    aim_normal = 0,
    aim_ip_address = 1,
    aim_uri = 2,
    aim_emergency = 3,
    aim_blind_transfer = 4,  // the call that the far end asked for
    aim_attended_transfer = 5,
    aim_anonymous = 8,
    aim_one_key_conference = 10,
    aim_click_to_dial = 11,
    aim_pickup = 14,
};

struct SIP_S_START_INFO {
    uint32_t bIsSCA = 0;  // on a shared line
    uint32_t ulSCALineID = 0;
    uint32_t bIsPrivateLine = 0;
    uint32_t enCallAim = aim_normal;
    char aszDstNum[256] = {};
    uint32_t bIsVideoCall = 0;
    uint32_t ulReserved = 0;
    char acServiceText[256] = {};
    char acAnonymousNum[256] = {};
    char acEmergencyNum[256] = {};
    char acPickupCallerNum[256] = {};
    char acChairmanName[256] = {};
};

enum SipTransferType : uint32_t {
    transfer_blind = 1,
    transfer_attended = 2,
    transfer_mobile = 3,
    transfer_to_conference = 4,
    transfer_from_conference = 5,
};

struct SIP_S_TRANSFER_INFO {
    uint32_t enTrsfType = 0;
    uint32_t bIsSCA = 0, ulSCALineID = 0, bIsPrivateLine = 0;
    uint32_t enCallAim = aim_normal;
    char aszDstNum[256] = {};
    uint32_t bIsVideoCall = 0;
    uint32_t ulReplacedId = 0xFFFFFFFF;  // the connection that the new call takes the place of
};

enum SipModifyAim : uint32_t {
    modify_general = 0,
    modify_add_video = 1,
    modify_del_video = 2,
    modify_private_hold = 3,
    modify_hold = 4,
    modify_retrieval = 5,
    modify_be_held = 6,
    modify_cancel_be_held = 7,
    modify_be_picked_up = 8,
    modify_hold_notified = 9,
    modify_retrieval_notified = 10,
    modify_srtp = 11,
    modify_get_local_cap = 12,
};

struct PA_S_CONF_FOCUS {
    uint32_t bIsFocus = 0;  // the far end is a conference
    char acServerConfType[256] = {};
    char acServerConfID[256] = {};
};

struct PA_S_FORWARDED_BY {
    uint32_t enReason = 0;
    char acFromName[256] = {};
    char acFromNumber[68] = {};
};

struct SIP_S_CONNECTION_INFO {
    uint32_t ulAccountID = 0;
    uint32_t ulConnectionId = 0;
    uint32_t ulReplacedCallId = 0;  // the call of ours that this one takes the place of
    uint32_t bAutoAnswer = 0;
    uint32_t ulAutoAnswerTime = 0;
    PA_S_SHARED_LINE_STATE stSCAInfo;
    uint32_t bIsReplace = 0;
    uint32_t bRemoteControl = 0;
    uint32_t enUriType = 0;
    char acNumber[256] = {};
    char acDisplayName[256] = {};
    char acOtherAlertInfo[64] = {};  // for alert type 7
    char acTelNumber[256] = {};
    char acTelDisplayName[256] = {};
    char acDomain[256] = {};
    uint32_t bIsDomain = 0;
    PA_S_CONF_FOCUS stFocus;
    uint32_t enAlertType = 0;
    SIP_S_IP_ADDR stRemoteAddr;
    PA_S_FORWARDED_BY stForwarded;
    uint32_t bIsForwarded = 0;
    uint32_t bIsPaging = 0;
    uint32_t bNoOffer = 0;
    uint32_t bIsVirtualIn = 0;  // of a paired telephone
    uint32_t bIsVideo = 0;
    uint32_t bIsDirectIp = 0;  // came from elsewhere than the line's server
    uint32_t ulBandWidth = 0;
    uint32_t bImsConfJoin = 0;
    uint32_t bIsEmergency = 0;
    uint32_t enTransport = sip_udp;
};

// What the far end can do beyond the standards.
struct SIP_S_NOSTD_CAP {
    struct {
        uint32_t bExists = 0;
        uint32_t enKind = 0;
    } astEntry[3], stStreamType;
    uint32_t bHasValues = 0;
    uint8_t aucValue[4] = {};
};

// A body of the caller's own in an INVITE.
struct SIP_S_EXTEND_BODY {
    const char* pcType = nullptr;
    const char* pcSubtype = nullptr;
    const char* pcDisposition = nullptr;
    const char* pcBody = nullptr;
};

struct SIP_S_HOST_PORT {
    uint32_t enHostType = 0;  // 1 IPv4, 2 IPv6, 3 name
    char acHost[256] = {};
    uint16_t usPort = 0;
};

// ---- Settings

// How an account writes its media lines.
struct SIP_S_MEDIA_CAP_CFG {
    uint32_t srtp_type = 0;  // 0 none, 1 required, 2 optional
    uint32_t bfcp_enabled = 0;
    uint32_t rtp_priority = 0;
    SIP_S_IP_ADDR audio_address{2, {}};  // family 2: none set
    SIP_S_IP_ADDR video_address{2, {}};
    uint32_t bfcp_tls_port = 0;
    uint32_t bfcp_transport = 0x23;  // 0x21 TCP, 0x22 TLS, 0x23 UDP
    uint32_t bfcp_tls_mode = 0;
    uint32_t firewall_mode = 0;
    uint32_t h264_single_payload_type = 0;
    uint32_t drop_port_0_lines = 0;
    uint32_t clarity_fluency = 0;
    uint32_t channels_update_dynamically = 0;
    uint32_t merge_srtp_rtp = 0;
};

struct SIP_S_BFCP_LOG_CFG {
    uint32_t bLogSwitch = 0;
    uint8_t ucLogMode = 0;
    void (*pCallback)(const char* text) = nullptr;
    char acLogPath[256] = {};
    uint8_t ucLevel = 0;
    uint32_t ulSize = 0;
    uint32_t ulCount = 0;
};

struct SIP_S_BFCP_CFG {
    uint32_t ulTransType = 0, ulFloorCtrl = 0, ulSetup = 0, ulMinPort = 0, ulMaxPort = 0;
};

// Requests of conferences and paired devices: they belong to their own layers.
struct CALL_S_SERVERCONF_REQ;
struct PA_S_VREL_CONF_REQ;
struct PA_S_JOINT_STATE_INFO;

}  // namespace zan
