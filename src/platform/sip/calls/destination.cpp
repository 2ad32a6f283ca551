#include "platform/sip/calls/destination.h"

#include "platform/sip/sip_api.h"
#include "platform/sip/text.h"
#include "platform/sip/wire/addresses.h"
#include "platform/sip/wire/resolver.h"

namespace zan::sip {

std::string uri_of_number(const Line& line, std::string_view number) {
    const bool is_telephone_number = number.find_first_not_of("+0123456789*#") == number.npos;
    Uri uri;
    uri.scheme = line.scheme();
    uri.user = number;
    uri.host = line.domain();
    if (line.manner.uses_tel_uri) {
        uri.scheme = "tel";
        if (!number.starts_with('+')) uri.params = ";phone-context=" + uri.host;
    } else if (line.manner.user_type && is_telephone_number) {
        uri.params = ";user=phone";
    }
    return uri.text();
}

std::optional<Destination> destination_of(const Line& line, std::string_view dialled, CallAim aim) {
    const std::string text(trimmed(dialled));
    if (text.empty() || printable(text) != text || text.find(' ') != text.npos) return std::nullopt;
    const bool is_uri = text.starts_with("sip:") || text.starts_with("sips:") || text.starts_with("tel:");
    const std::string as_uri = is_uri ? text : "sip:" + text;
    const Uri uri = Uri::parse(as_uri);
    const bool is_address = is_uri || aim == CallAim::ip_address || aim == CallAim::uri || text.find('@') != text.npos;
    if (!is_address) return Destination{uri_of_number(line, text), line.server, {}, 0};
    if (!uri.valid()) return std::nullopt;

    Destination destination{uri.text(), line.server, {}, 0};
    // Another telephone is called directly, but people of other domains through the server, as long as there is one.
    if (is_numeric(uri.host) && uri.host != line.server.address) {
        const uint32_t transport = line.transport() == sip_tcp ? sip_tcp : sip_udp;
        destination.hop = {uri.host, uri.port ? uri.port : usual_port(transport), transport, uri.host};
    } else if (!line.server) {
        destination.host = uri.host;
        destination.port = uri.port;
    }
    return destination;
}

std::string uri_of_number(uint32_t account, std::string_view number) {
    if (account >= lines.size()) return {};
    const auto destination = destination_of(lines[account], number, CallAim::normal);
    return destination ? destination->uri : std::string();
}

}  // namespace zan::sip
