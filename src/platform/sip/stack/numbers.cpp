// Texts that others want taken apart or put together, and how numbers look in a log.

#include <algorithm>

#include "common/text.h"
#include "platform/sip/calls/destination.h"
#include "platform/sip/sip_api.h"
#include "platform/sip/wire/addresses.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

Result parse_host_port(const char* text, HostPort* parts) {
    if (!text || !parts) return no_record;
    *parts = {};
    // By now parts is cleared, so a refused text leaves no host or port of an earlier call behind.
    if (is_number_with_dots(text) || !number_in_link(text).empty()) return bad_text;
    const Uri uri = address_in(text);
    if (!uri.valid()) return bad_text;
    // IPv6 has to be asked first, because is_numeric holds for both families: ::1 would otherwise
    // be taken for IPv4.
    parts->type = is_ipv6(uri.host) ? HostPort::ipv6 : is_numeric(uri.host) ? HostPort::ipv4 : HostPort::name;
    copy_text(parts->host, uri.host);
    parts->port = uri.port;
    return done;
}

std::string as_typed(uint32_t account, std::string_view dialled) {
    if (std::string number = number_in_link(dialled); !number.empty()) return number;
    if (account >= lines.size()) return std::string(dialled);
    const Line& line = lines[account];
    const Uri uri = address_in(std::string(trimmed(dialled)));
    const bool is_at_server = uri.scheme == "tel" || same(uri.host, line.domain()) || line.is_servers_name(uri.host);
    return is_at_server && !uri.user.empty() ? uri.user : std::string(dialled);
}

Result account_of_uri(const char* uri, char* user, uint32_t size) {
    if (!uri || !user || !size) return no_record;
    const NameAddress address = NameAddress::parse(uri);
    copy_text(user, size, address.uri.valid() ? std::string_view(address.uri.user) : std::string_view(uri));
    return done;
}

const char* masked_number(const char* number, char* buffer, uint32_t size) {
    if (!buffer || !size) return "";
    // A quarter of the length, rounded down, stays readable at each end: 12345678 becomes
    // 12\****78, and 110 is masked whole. A star or hash after the first character masks all the
    // rest, so 0123*99 becomes 0\******.
    std::string text(text_or_empty(number));
    // Of a number its ends tell enough, but what follows a star may be a password.
    const size_t shown = text.size() / 4, code = text.find_first_of("*#", 1);
    const size_t end = code == text.npos ? text.size() - shown : text.size();
    for (size_t i = std::min(shown, code); i < end; ++i) text[i] = '*';
    copy_text(buffer, size, text);
    return buffer;
}

Result get_server_addresses(uint32_t account, IpAddress* addresses, uint32_t* count) {
    if (!addresses || !count) return no_record;
    if (account >= sip_line_count) return no_line;
    // The caller's array needs room for this many records, as its size isn't asked for. Further
    // senders are left out.
    constexpr size_t most = 10;
    *count = 0;
    for (const std::string& known : lines[account].known_senders) {
        if (*count == most) break;
        addresses[(*count)++] = record_of(known);
    }
    return done;
}

}  // namespace zan::sip
