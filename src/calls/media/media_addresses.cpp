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

// The numbers used by whoever asks for an address. The engine has its own family values, so
// get_rtp_receive_port translates them on the way out.
enum AddressType : uint32_t { address_ipv4 = 0, address_ipv6 = 1 };

// The view points into the address itself, so it must not be used after that address is gone or
// overwritten.
std::string_view text_in(const media::MediaAddress& address) {
    return text_of(address.address.data(), address.address.size());
}

// Fills family and text when it is an address.
bool take_address(std::string_view text, media::MediaAddress& address) {
    // Sixteen bytes hold either family. The binary form is thrown away, as only the success of the
    // parsing matters here.
    uint8_t bytes[16];
    media::MediaAddress taken;
    // inet_pton needs a terminated string, which a view doesn't promise, so the text is parsed
    // from the copy.
    copy_text(taken.address.data(), taken.address.size(), text);
    if (inet_pton(AF_INET, taken.address.data(), bytes) == 1)
        taken.family = media::ipv4;
    else if (inet_pton(AF_INET6, taken.address.data(), bytes) == 1)
        taken.family = media::ipv6;
    else
        return false;
    // Assigned only on success, so a failed attempt leaves the caller's address untouched. Success
    // replaces the whole record, not just the text.
    address = taken;
    return true;
}

bool take_network_address(uint32_t address_type, media::MediaAddress& address) {
    char text[INET6_ADDRSTRLEN] = "";
    if (address_type == address_ipv4) {
        // inet_ntop reads the bytes as they lie in memory, so this number has to be in network
        // byte order.
        const uint32_t ipv4 = own_ipv4();
        inet_ntop(AF_INET, &ipv4, text, sizeof(text));
    } else if (address_type == address_ipv6) {
        inet_ntop(AF_INET6, own_ipv6().data(), text, sizeof(text));
    }
    return take_address(text, address);
}

// Address type: 0 IPv4, 1 IPv6.
Result get_local_media_address(uint32_t address_type, media::MediaType media_type, media::MediaAddress& address) {
    // Behind a router the far end must be told the address in front of it.
    const MediaSettings* settings = config::media_settings_of(main_account);
    // A configured address wins whatever address_type asks for: a request for 1 (IPv6) can yield
    // an IPv4 address. Callers must therefore go by the family in the result. Slides share the
    // address set for video.
    const bool configured = settings && take_address(media_type == media::audio ? text_of(settings->audio_address)
                                                                                : text_of(settings->video_address),
                                                     address);
    if (!configured && !take_network_address(address_type, address)) {
        LOG_ERROR("INVALID IP ADDR TYPE: %u", address_type);
        return CALL_E_ERR_ERROR;
    }
    // These texts mean "any interface". They are fine for listening, but a far end can't send to
    // them.
    if (text_in(address) == "0.0.0.0" || text_in(address) == "::") {
        LOG_ERROR("INVALID IP ADDR");
        return CALL_E_ERR_ERROR;
    }
    return 0;
}

// The ports of the call's session, with the address that the far end is told.
Result local_ports(Call& call, uint32_t address_type, media::MediaType media_type, media::MediaAddress& address) {
    // The address is settled first and then handed to the engine along with the session; without a
    // usable address the engine is not asked at all.
    if (const uint32_t result = get_local_media_address(address_type, media_type, address)) return result;
    const uint32_t result = media::get_local_address(call.media_session, media_type, &address);
    if (result) LOG_ERROR("Get local addr failed! media ssd: %u", call.media_session);
    return result;
}

}  // namespace

// The family in address is read as the wanted type and later overwritten with the type found. On
// failure none of the outputs are written.
Result get_rtp_receive_port(Call& call, media::MediaType media_type, IpAddress* address, uint16_t* rtp_port,
                            uint16_t* rtcp_port) {
    if (!address || !rtp_port || !rtcp_port) return CALL_E_ERR_PARAM_ERROR;
    media::MediaAddress local;
    if (const uint32_t result = local_ports(call, address->family, media_type, local)) return result;

    address->family = local.family == media::ipv6 ? address_ipv6 : address_ipv4;
    // An IPv4 address fills only the first 4 bytes, so the rest is cleared of whatever the caller
    // had there.
    std::memset(address->address, 0, sizeof(address->address));
    inet_pton(local.family == media::ipv6 ? AF_INET6 : AF_INET, local.address.data(), address->address);
    *rtp_port = local.rtp_port;
    *rtcp_port = local.rtcp_port;
    return 0;
}

// Only the port is returned, yet the whole path through local_ports is taken, so this also fails
// when there is no usable local address.
Result get_rtcp_send_port(Call& call, media::MediaType media_type, uint32_t address_type, uint16_t* rtcp_port) {
    if (!rtcp_port) return CALL_E_ERR_PARAM_ERROR;
    media::MediaAddress local;
    if (const uint32_t result = local_ports(call, address_type, media_type, local)) return result;
    *rtcp_port = local.rtcp_port;
    return 0;
}

// The local address is left as constructed if the engine can't name one.
SoundAddresses addresses_of(const Call& call) {
    SoundAddresses addresses;
    media::MediaAddress own;
    if (media::get_current_address(call.media_session, &own) == 0) addresses.local = text_in(own);
    // The first stored sound channel with a remote address wins, in the order send, receive, both
    // ways. A record with an empty address doesn't end the search.
    for (uint32_t direction : {media::send, media::receive, media::send_receive})
        if (const auto& channel = call.media.last_parameters[media::audio][direction];
            channel && addresses.remote.empty())
            addresses.remote = text_in(channel->audio_parameters.remote_address);
    return addresses;
}

// The event goes out even if the engine gives no address or version; the fields concerned then
// keep their zeros.
void tell_media_address(const Call& call) {
    CALL_S_QOS_BASE_INFO info{};
    media::MediaAddress address;
    if (media::get_current_address(call.media_session, &address) == 0) {
        copy_text(info.acLocalAddr, address.address.data());
        info.ulAddrType = address.family;
    }
    logged(media::get_version(info.acVersion, info.acSecondVersion, sizeof info.acVersion));
    tell(events::quality_base_info, call.id, info);
}

}  // namespace zan
