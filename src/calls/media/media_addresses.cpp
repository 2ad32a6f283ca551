// Where a call wants its sound and picture sent: asked while offers and answers are written.

#include <arpa/inet.h>

#include <cstring>

#include "adapters/protocol/local_network.h"
#include "calls/call_record.h"
#include "calls/media/session.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/call_media.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

enum AddressType : uint32_t { address_ipv4 = 0, address_ipv6 = 1 };

std::string_view text_in(const media::MediaAddress& address) {
    return text_of(address.acAddr.data(), address.acAddr.size());
}

// Fills family and text when it is an address.
bool take_address(std::string_view text, media::MediaAddress& address) {
    uint8_t bytes[16];
    media::MediaAddress taken;
    copy_text(taken.acAddr.data(), taken.acAddr.size(), text);
    if (inet_pton(AF_INET, taken.acAddr.data(), bytes) == 1)
        taken.uiFamily = media::ipv4;
    else if (inet_pton(AF_INET6, taken.acAddr.data(), bytes) == 1)
        taken.uiFamily = media::ipv6;
    else
        return false;
    address = taken;
    return true;
}

bool take_network_address(uint32_t address_type, media::MediaAddress& address) {
    char text[INET6_ADDRSTRLEN] = "";
    if (address_type == address_ipv4) {
        Ipv4Network network;
        CallMainGetIPV4NetInfo(&network);
        inet_ntop(AF_INET, &network.address, text, sizeof(text));
    } else if (address_type == address_ipv6) {
        Ipv6Network network;
        CallMainGetIPV6NetInfo(&network);
        inet_ntop(AF_INET6, network.address, text, sizeof(text));
    }
    return take_address(text, address);
}

// The ports of the call's session, with the address that the far end is told.
uint32_t local_ports(CALL_S_BASIC_CALL& call, uint32_t address_type, uint32_t media_type,
                     media::MediaAddress& address) {
    if (const uint32_t result = CallBasicGetLocalMediaAddr(address_type, media_type, &address)) return result;
    const uint32_t result = MEDIA_GetLocalAddr(call.ulMediassd, media_type, &address);
    if (result) LOG_ERROR("Get local addr failed! media ssd: %u", call.ulMediassd);
    return result;
}

}  // namespace

uint32_t CallBasicGetLocalMediaAddr(uint32_t address_type, uint32_t media_type, media::MediaAddress* address) {
    if (!address) return CALL_E_ERR_PARAM_ERROR;

    // Behind a router the far end must be told the address in front of it.
    const MediaSettings* settings = CallConfigGetMediaCfg(0);
    const bool configured = settings && take_address(media_type == media::audio ? text_of(settings->audio_address)
                                                                                : text_of(settings->video_address),
                                                     *address);
    if (!configured && !take_network_address(address_type, *address)) {
        LOG_ERROR("INVALID IP ADDR TYPE: %u", address_type);
        return CALL_E_ERR_ERROR;
    }
    if (text_in(*address) == "0.0.0.0" || text_in(*address) == "::") {
        LOG_ERROR("INVALID IP ADDR");
        return CALL_E_ERR_ERROR;
    }
    return 0;
}

uint32_t CallBasicGetRTPRecvPort(CALL_S_BASIC_CALL& call, uint32_t media_type, uint32_t, uint32_t,
                                 PA_S_IP_ADDR* address, uint16_t* rtp_port, uint16_t* rtcp_port) {
    if (!address || !rtp_port || !rtcp_port) return CALL_E_ERR_PARAM_ERROR;
    media::MediaAddress local;
    if (const uint32_t result = local_ports(call, address->enFamily, media_type, local)) return result;

    address->enFamily = local.uiFamily == media::ipv6 ? address_ipv6 : address_ipv4;
    std::memset(address->aucAddr, 0, sizeof(address->aucAddr));
    inet_pton(local.uiFamily == media::ipv6 ? AF_INET6 : AF_INET, local.acAddr.data(), address->aucAddr);
    *rtp_port = local.usRtpPort;
    *rtcp_port = local.usRtcpPort;
    return 0;
}

uint32_t CallBasicGetRTCPSendPort(CALL_S_BASIC_CALL& call, uint32_t media_type, uint32_t, uint32_t,
                                  uint32_t address_type, uint16_t* rtcp_port) {
    if (!rtcp_port) return CALL_E_ERR_PARAM_ERROR;
    media::MediaAddress local;
    if (const uint32_t result = local_ports(call, address_type, media_type, local)) return result;
    *rtcp_port = local.usRtcpPort;
    return 0;
}

SoundAddresses addresses_of(const CALL_S_BASIC_CALL& call) {
    SoundAddresses addresses;
    media::MediaAddress own;
    if (MEDIA_GetCurIPAddr(call.ulMediassd, &own) == 0) addresses.local = text_in(own);
    for (uint32_t direction : {media::send, media::receive, media::send_receive})
        if (const auto& channel = call.media.last_parameters[media::audio][direction];
            channel && addresses.remote.empty())
            addresses.remote = text_in(channel->stAudioParams.stRemoteAddr);
    return addresses;
}

void tell_media_address(const CALL_S_BASIC_CALL& call) {
    CALL_S_QOS_BASE_INFO info{};
    media::MediaAddress address;
    if (MEDIA_GetCurIPAddr(call.ulMediassd, &address) == 0) {
        copy_text(info.acLocalAddr, address.acAddr.data());
        info.ulAddrType = address.uiFamily;
    }
    MEDIA_GetVersion(info.acVersion, info.acSecondVersion, sizeof info.acVersion);
    tell(events::quality_base_info, call.ulCallID, info);
}

}  // namespace zan
