// What the SIP stack is told about accounts, calls and addresses, and what it tells about a call. Texts hold their
// length and a closing NUL.
#pragma once

#include <array>
#include <cstdint>

#include "common/stream_offer.h"
#include "platform/signalling/signalling_records.h"

namespace zan {

constexpr uint32_t sip_line_count = 24;
constexpr uint32_t sip_server_count = 5;  // primary, three backups, local

enum SipTransport : uint32_t { sip_udp = 0, sip_tcp = 1, sip_tls = 3 };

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

// Where the stacks listen. IPv4 addresses are numbers in network order.
struct LocalAddress {
    uint8_t has_ipv4 = 0;
    uint32_t ipv4 = 0;
    uint32_t ipv4_mask = 0;
    uint8_t has_ipv6 = 0;
    uint8_t ipv6[16] = {};
    uint8_t ipv6_gateway[16] = {};
    uint8_t ipv6_prefix = 0;
    uint16_t udp_port = 0;
    uint16_t tcp_port = 0;
    uint16_t tls_port = 0;
    uint32_t all_zero_address = 0;  // bind to every address of the host
    uint32_t port_adaptive = 0;     // a busy port gives way to the next free one
    uint32_t tls_port_set = 0;
    uint32_t tcp_listen = 0;
    uint16_t first_port = 25000;
    uint16_t last_port = 25512;
    uint32_t firewall_mode = 0;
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
    LocalAddress stLocalAddr;
};

// The registrar that a line uses now.
struct SIP_S_CURRENT_SERVER {
    char acAddr[256] = {};
    uint16_t usPort = 0;
};

// ---- Calls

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
    PA_S_IP_ADDR audio_address{2, {}};  // family 2: none set
    PA_S_IP_ADDR video_address{2, {}};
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

struct SIP_S_BFCP_CFG {
    uint32_t ulTransType = 0, ulFloorCtrl = 0, ulSetup = 0, ulMinPort = 0, ulMaxPort = 0;
};

}  // namespace zan
