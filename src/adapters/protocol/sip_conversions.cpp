#include "adapters/protocol/sip_conversions.h"

#include <cstring>

#include "common/text.h"
#include "platform/sip/sip_api.h"

namespace zan {

namespace {

template <size_t size, size_t source_size>
void copy(char (&to)[size], const char (&from)[source_size]) {
    copy_text(to, text_of(from));
}

void copy_destination(const PA_S_DST_INFO& from, auto& to) {
    to.bIsSCA = from.stSCAInfo.bISSCA;
    to.ulSCALineID = from.stSCAInfo.ulSCALineID;
    to.bIsPrivateLine = from.stSCAInfo.bIsPrivateLine;
    to.enCallAim = from.enCallAim;
    copy(to.aszDstNum, from.aszDstNum);
    to.bIsVideoCall = from.bIsVideoCall;
}

// What is true of a call whether it comes in or has just been connected.
void common_facts(const SIP_S_CONNECTION_INFO& from, PA_S_CONNECTION_INFO& to) {
    to = {};
    to.ulAccountID = from.ulAccountID;
    to.ulConnectionId = from.ulConnectionId;
    to.ulReplacedCallId = from.ulReplacedCallId;
    to.bAutoAnswer = from.bAutoAnswer;
    to.ulAutoAnswerTime = from.ulAutoAnswerTime;
    to.stSCAInfo = from.stSCAInfo;
    to.bIsReplace = from.bIsReplace;
    to.bRemoteControl = from.bRemoteControl;
    to.enUriType = from.enUriType;
    copy(to.acNumber, from.acNumber);
    copy(to.acDisplayName, from.acDisplayName);
    copy(to.acTelNumber, from.acTelNumber);
    copy(to.acTelDisplayName, from.acTelDisplayName);
    to.stFocus = from.stFocus;
    to.enAlertType = from.enAlertType;
    to.stForwarded = from.stForwarded;
    to.bIsForwarded = from.bIsForwarded;
    to.bIsPaging = from.bIsPaging;
    to.bNoOffer = from.bNoOffer;
    to.bIsVirtualIn = from.bIsVirtualIn;
    to.bIsVideoCall = from.bIsVideo;
    to.ulBandWidth = from.ulBandWidth;

    constexpr uint32_t another_transport = 4;
    const bool known = from.enTransport == sip_udp || from.enTransport == sip_tcp || from.enTransport == sip_tls;
    to.enTransport = known ? from.enTransport : another_transport;

    SIP_GetRemoteProduct(from.ulConnectionId, to.acRemProductID, sizeof(to.acRemProductID));
    SIP_GetRemoteProductVersion(from.ulConnectionId, to.acRemVersionID, sizeof(to.acRemVersionID));
}

}  // namespace

void incoming_from_sip(const SIP_S_CONNECTION_INFO& from, PA_S_CONNECTION_INFO& to) {
    constexpr uint32_t alert_as_told = 7;
    common_facts(from, to);
    if (from.enAlertType == alert_as_told) copy(to.acOtherAlertInfo, from.acOtherAlertInfo);
    to.bThroughServer = !from.bIsDirectIp;
    copy(to.acDomain, from.acDomain);
    to.bIsDomain = from.bIsDomain;
    to.stRemoteAddr = from.stRemoteAddr;
    to.bIsEmergency = from.bIsEmergency;
}

void connected_from_sip(const SIP_S_CONNECTION_INFO& from, PA_S_CONNECTION_INFO& to) {
    common_facts(from, to);
    to.bImsConfJoin = from.bImsConfJoin;
}

PA_S_TRANSFER_INFO from_sip(const SIP_S_TRANSFER_INFO& from) {
    PA_S_TRANSFER_INFO to;
    to.enTrsfType = from.enTrsfType;
    to.stDstInfo.stSCAInfo = {from.bIsSCA, from.ulSCALineID, from.bIsPrivateLine};
    to.stDstInfo.enCallAim = from.enCallAim;
    copy(to.stDstInfo.aszDstNum, from.aszDstNum);
    to.stDstInfo.bIsVideoCall = from.bIsVideoCall;
    to.ulReplacedId = from.ulReplacedId;
    return to;
}

SIP_S_TRANSFER_INFO to_sip(const PA_S_TRANSFER_INFO& from) {
    SIP_S_TRANSFER_INFO to;
    to.enTrsfType = from.enTrsfType;
    copy_destination(from.stDstInfo, to);
    to.ulReplacedId = from.ulReplacedId;
    return to;
}

SIP_S_START_INFO to_sip(const PA_S_DST_INFO& from) {
    SIP_S_START_INFO to;
    copy_destination(from, to);
    to.ulReserved = from.ulReserved;
    copy(to.acServiceText, from.service_text);
    copy(to.acAnonymousNum, from.anonymous_number);
    copy(to.acEmergencyNum, from.emergency_number);
    copy(to.acPickupCallerNum, from.pickup_caller_number);
    copy(to.acChairmanName, from.chairman_name);
    return to;
}

SIP_S_LOCAL_ADDR to_sip(const LocalAddress& from) {
    SIP_S_LOCAL_ADDR to;
    to.bIPv4 = from.has_ipv4 != 0;
    to.bIPv6 = from.has_ipv6 != 0;
    to.ulIPv4 = to.ulIPv4Second = to.ulIPv4Third = from.ipv4;
    std::memcpy(to.aucIPv6, from.ipv6, sizeof(to.aucIPv6));
    std::memcpy(to.aucIPv6Gateway, from.ipv6_gateway, sizeof(to.aucIPv6Gateway));
    to.ucIPv6Prefix = from.ipv6_prefix;
    to.usSipPort = from.udp_port;
    to.usSipPortAgain = from.tcp_port;
    to.usTlsPort = from.tls_port;
    to.bAllZeroIp = from.all_zero_address;
    to.bPortAdaptive = from.port_adaptive;
    to.bTlsPortSet = from.tls_port_set;
    to.bTcpListen = from.tcp_listen;
    to.usRtpPortFirst = from.first_port;
    to.usRtpPortLast = from.last_port;
    to.ulFirewallMode = from.firewall_mode;
    return to;
}

}  // namespace zan
