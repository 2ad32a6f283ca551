// What travels between the signalling stacks and those who make and take calls, whatever the protocol.
#pragma once

#include <array>
#include <cstdint>

#include "common/protocol.h"
#include "config/stack_records.h"
#include "platform/sip/sip_records.h"

namespace zan {

// ---- Calls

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

// Where a call, or a transfer, goes.
struct PA_S_DST_INFO {
    struct {
        uint32_t bISSCA = 0;  // on a shared line
        uint32_t ulSCALineID = 0;
        uint32_t bIsPrivateLine = 0;
    } stSCAInfo;
    uint32_t enCallAim = aim_normal;  // SipCallAim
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

struct PA_S_TRANSFER_INFO {
    uint32_t enTrsfType = 0;  // SipTransferType
    PA_S_DST_INFO stDstInfo;
    uint32_t ulReplacedId = 0;  // the connection that the new call takes the place of
};

using PA_S_EXTEND_BODY = SIP_S_EXTEND_BODY;

// What the far end can do beyond the standards: 13 words that only those who ask understand.
struct PA_S_NON_STD_CAP {
    std::array<uint32_t, 13> aulWord{};
};

// The far end wants to present, or has ended it.
struct PA_S_TOKEN_REQUEST {
    uint8_t ucM = 0, ucT = 0;  // its label in an H.323 conference; 255 in SIP
    uint32_t bSelfRelease = 0;
    uint32_t bPriority = 0;
};

// ---- What servers tell an account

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

// Everything the SIP stack starts with.
using PA_S_CONFIG = SIP_S_CONFIG;

}  // namespace zan
