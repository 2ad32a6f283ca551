// What goes between call control and the signalling stacks about calls and accounts, whatever the protocol. Texts hold
// their length and a closing NUL.
#pragma once

#include <array>
#include <cstdint>

#include "common/protocol.h"

namespace zan {

struct PA_S_IP_ADDR {
    uint32_t enFamily = 0;     // 0 IPv4, 1 IPv6
    uint8_t aucAddr[16] = {};  // network order
};

// ---- Calls

// One appearance of a shared line, as the other telephones see it.
struct PA_S_SHARED_LINE_STATE {
    uint32_t ulAccount = 0;
    uint32_t enState = 0;
    uint32_t ulAppearanceIndex = 0;  // all ones: the state holds for all of them
    uint32_t ulReserved = 0;
    uint32_t enOriginateType = 0;
    char acUri[256] = {};
    char acDisplayName[256] = {};
    char acDisplayNum[256] = {};
};
static_assert(sizeof(PA_S_SHARED_LINE_STATE) == 788);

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

// An incoming call, or one that has just been connected. What a protocol doesn't know stays 0.
struct PA_S_CONNECTION_INFO {
    uint32_t enProtocol = protocol_sip;
    uint32_t ulAccountID = 0;
    uint32_t ulConnectionId = 0;
    uint32_t ulCallID = 0;  // written by call control when it takes the call
    uint32_t bIsReplace = 0;
    uint32_t ulReplacedCallId = 0;
    uint32_t bIsVideoCall = 0;
    uint32_t ulBandWidth = 0;  // kbit/s
    uint32_t enTransport = 0;  // 0 UDP, 1 TCP, 3 TLS, 4 another

    char acNumber[256] = {};
    char acDisplayName[256] = {};
    char acTelNumber[256] = {};  // the same as a tel URI
    char acTelDisplayName[256] = {};
    char acDomain[256] = {};
    uint32_t bIsDomain = 0;
    uint32_t enUriType = 0;
    PA_S_IP_ADDR stRemoteAddr;
    char acRemProductID[257] = {};
    char acRemVersionID[257] = {};

    uint32_t bAutoAnswer = 0;
    uint32_t ulAutoAnswerTime = 0;
    uint32_t enAlertType = 0;        // 1 to 7
    char acOtherAlertInfo[64] = {};  // for type 7

    uint32_t bThroughServer = 0;  // 0: straight from a host that knows this one's address
    uint32_t bNoOffer = 0;        // the far end leaves the first word on media to this side
    uint32_t bIsPaging = 0;
    uint32_t bIsEmergency = 0;
    uint32_t bIsVirtualIn = 0;  // rings on the paired telephone
    uint32_t bRedelivered = 0;  // offered to call control once more, by call control itself
    uint32_t bRemoteControl = 0;
    uint32_t bImsConfJoin = 0;
    PA_S_SHARED_LINE_STATE stSCAInfo;
    PA_S_CONF_FOCUS stFocus;
    uint32_t bIsForwarded = 0;
    PA_S_FORWARDED_BY stForwarded;

    // H.323 only.
    PA_S_IP_ADDR stLocalAddr;
    uint16_t usRemotePort = 0;
    char acRemoteAlias[257] = {};
    char acLocalAlias[257] = {};
    uint8_t ucUseH235 = 0;
    uint8_t ucLineType = 0;
    uint8_t ucCapabilityResult = 0;
    uint8_t ucMasterSlaveResult = 0;
    uint32_t enSiteType = 0;
    uint32_t bPSTNCall = 0;
};

struct PA_S_CALL_END_INFO {
    uint32_t ulReasonCode = 0;  // a SIP status, or one of 800 to 833
    uint32_t ulNonStdReason = 0;
    uint32_t ulDetailCode = 0;
};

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

// Where a call, or a transfer, goes.
struct PA_S_DST_INFO {
    struct {
        uint32_t bISSCA = 0;  // on a shared line
        uint32_t ulSCALineID = 0;
        uint32_t bIsPrivateLine = 0;
    } stSCAInfo;
    uint32_t enCallAim = aim_normal;
    char aszDstNum[256] = {};
    uint32_t bIsVideoCall = 0;
    uint32_t udwBandWidth = 0;  // kbit/s
    uint32_t enGateWayType = 0;
    uint32_t enDevPos = 0;
    uint32_t ulReserved = 0;  // handed on to SIP
    char service_text[256] = {};
    char anonymous_number[256] = {};
    char emergency_number[256] = {};
    char pickup_caller_number[256] = {};
    char chairman_name[256] = {};
};

enum SipTransferType : uint32_t {
    transfer_blind = 1,
    transfer_attended = 2,
    transfer_mobile = 3,
    transfer_to_conference = 4,
    transfer_from_conference = 5,
};

struct PA_S_TRANSFER_INFO {
    uint32_t enTrsfType = 0;  // SipTransferType
    PA_S_DST_INFO stDstInfo;
    uint32_t ulReplacedId = 0;  // the connection that the new call takes the place of
};

// A body of the caller's own in an INVITE.
struct PA_S_EXTEND_BODY {
    const char* pcType = nullptr;
    const char* pcSubtype = nullptr;
    const char* pcDisposition = nullptr;
    const char* pcBody = nullptr;
};

struct PA_S_RINGBACK_INFO {
    uint32_t ulReserved = 0;
    uint32_t bFlag180WithSDP = 0;  // the far end sends the ringing tone itself
    uint32_t bFlag180WithPEM = 0;  // and has said so with P-Early-Media
    uint32_t enRingbackKind = 0;   // 0 rings, 1 queued, 2 session progress, 3 forwarded
    uint32_t ulStatusCode = 0;     // of the SIP answer
};

struct PA_S_MODIFY_REQUEST {
    uint32_t bIsFocus = 0;  // the far end is a conference server
};

// Who forwarded the call before it came here, the newest first.
struct PA_S_FORWARD_HISTORY {
    static constexpr uint32_t most = 10;
    uint32_t ulCount = 0;
    char aacNumber[most][128] = {};
};

struct PA_S_REMOTE_INFO {
    char acNumber[256] = {};
    char acDisplayName[256] = {};
    char acTelNumber[256] = {};
    char acTelDisplayName[256] = {};
    char acProduct[257] = {};
};

struct PA_S_CONTENT_TYPE {
    char acType[64] = {};
    char acSubtype[64] = {};
};

struct PA_S_RECORD_INFO {
    uint32_t ulStatus = 0;
    uint32_t ulRight = 0;
};

// What the far end can do beyond the standards: 13 words that only those who ask understand.
struct PA_S_NON_STD_CAP {
    std::array<uint32_t, 13> aulWord{};
};

// ---- What servers tell an account

// One watched user or several.
struct PA_S_PRESENCE_ENTRY {
    char acNumber[256] = {};
    uint8_t ucState = 0;  // 0 offline, 1 online, 2 busy, 3 away, 4 do not disturb
    uint8_t aucReserved[2] = {};
};

struct PA_S_PRESENCE_LIST {
    uint32_t ulError = 0;
    uint32_t bIsLast = 0;
    uint16_t usCount = 0;
    const PA_S_PRESENCE_ENTRY* pstEntries = nullptr;
};

// Messages that wait in a mailbox.
struct PA_S_MSG_SUMMARY {
    uint32_t enKind = 0;  // 0 voice, 1 fax, 2 pager, 3 multimedia, 4 text, 5 none, 6 video
    uint32_t ulNew = 0, ulOld = 0, ulUrgentNew = 0, ulUrgentOld = 0;
    char acMailboxUri[256] = {};
    char acSubscriberUri[256] = {};
};

// The server has taken the account's registration away.
struct PA_S_FORCE_UNREG_INFO {
    uint32_t bKickedOff = 0;  // by a login elsewhere
    uint8_t ucIpType = 0;     // 0 IPv4, 1 IPv6: of that device
    uint8_t aucAddress[16] = {};
    uint8_t aucReserved[3] = {};
};

struct PA_S_NET_ADDRESS {
    uint32_t enType = 0;
    char acAddress[512] = {};
    char acUserName[256] = {};
    uint32_t ulPasswordLength = 0;
    uint8_t aucPassword[256] = {};
    char aacText[3][256] = {};
    uint32_t ulReserved = 0;
};
static_assert(sizeof(PA_S_NET_ADDRESS) == 1804);

struct PA_S_ACCESS_NUMBER {
    char aacNumber[2][256] = {};
};

// A virtual meeting room.
struct PA_S_VMR_INFO {
    uint32_t ulResult = 0;
    char acNumber[129] = {};
    char acChairPassword[33] = {};
    char acGuestPassword[33] = {};
};

struct PA_S_CONF_LIST {
    uint32_t ulResult = 0;
    uint16_t usCount = 0;
    uint8_t aucEntries[3968] = {};
};

}  // namespace zan
