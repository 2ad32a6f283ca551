/*
 * Turns a dialled text into a URI and the next hop for it. The text is first cleaned, as a link or
 * as something typed or copied, and then taken for a number or an address. A number gets the
 * line's domain and goes to the line's server; an address keeps its own host and goes by that
 * server or directly. When the hop stays empty, the host and port tell what has to be looked up.
 * For another of the line's servers, uri_at puts that one's domain into a finished URI.
 */
#include "platform/sip/calls/destination.h"

#include <algorithm>

#include "platform/sip/sip_api.h"
#include "platform/sip/wire/addresses.h"
#include "platform/sip/wire/resolver.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

bool is_number_with_dots(std::string_view text) {
    if (text.find('.') == text.npos || text.find_first_not_of("0123456789.") != text.npos) return false;
    size_t longest = 0, digits = 0;
    for (const char c : text) longest = std::max(longest, digits = c == '.' ? 0 : digits + 1);
    const bool could_be_address = std::ranges::count(text, '.') == 3 && longest <= 3 && !text.starts_with('0');
    return !could_be_address;
}

std::string number_in_link(std::string_view text) {
    text = trimmed(text);
    const bool may_be_in_clear = is_uri(text) && text[3] == ':';  // no "sips:"
    std::string number(may_be_in_clear ? text.substr(4) : std::string_view());
    // An "@", a dot or a parameter means more than a bare number. The empty result lets
    // destination_of go on with the whole text.
    if (number.find_first_not_of("+0123456789*#-()") != number.npos) return {};
    std::erase_if(number, [](char c) { return c == '-' || c == '(' || c == ')'; });
    return number;
}

// Numbers are copied from letters too: "+49 (0)30 1234-5".
static std::string as_dialled(std::string_view text) {
    std::string number(text);
    // Web pages and address books have spaces and dashes of their own, and marks that nobody sees (U+2000 to U+207F).
    for (const auto& [begin, length] : {std::pair("\u00A0", 2U), {"\xE2\x80", 3U}, {"\xE2\x81", 3U}})
        for (size_t at = number.find(begin); at != number.npos; at = number.find(begin))
            number.replace(at, length, " ");
    number = trimmed(number);
    const bool is_written_for_people =
        number.starts_with('+') || number.find_first_of(" /(") != number.npos || is_number_with_dots(number);
    // A dash alone doesn't count as written for people: "1234-5" keeps it. Text with letters also
    // comes back here, with its inner spaces, for which destination_of then refuses it.
    if (!is_written_for_people || number.find_first_not_of("+0123456789*# -./()") != number.npos) return number;
    // The zero is for those who call from the same country.
    if (const size_t zero = number.find("(0)"); number.starts_with('+') && zero != number.npos) number.erase(zero, 3);
    // "+49 (0)30 1234-5" has become "+49 30 1234-5" by now and ends as "+493012345". Without the
    // plus, "(0)30 1234" keeps its zero: "0301234".
    std::erase_if(number, [](char c) { return std::string_view(" -./()").find(c) != std::string_view::npos; });
    return number;
}

Uri address_in(const std::string& text) {
    if (is_uri(text)) return Uri::parse(text);
    // A bare IPv6 address goes straight into the host, since its colons could be read as the start
    // of a port.
    return is_ipv6(text) ? Uri{.host = text} : Uri::parse("sip:" + text);
}

std::string uri_of_number(const Line& line, std::string_view text) {
    const std::string number = as_dialled(text);
    const bool is_telephone_number = number.find_first_not_of("+0123456789*#") == number.npos;
    Uri uri;
    uri.scheme = line.scheme();
    uri.user = number;
    uri.host = line.domain();
    if (line.manner.uses_tel_uri) {
        uri.scheme = "tel";
        // Without a plus the number is valid only locally, and a tel URI has no host to say where.
        // The context says it, and uri_at exchanges it there.
        if (!number.starts_with('+')) uri.params = ";phone-context=" + uri.host;
    } else if (line.manner.user_type && is_telephone_number) {
        uri.params = ";user=phone";
    }
    return uri.text();
}

std::string uri_at(const Line& line, uint32_t server, const std::string& text) {
    Uri uri = Uri::parse(text);
    if (uri.scheme == "tel" && line.is_servers_name(parameter(uri.params, "phone-context"))) {
        uri.params = ";phone-context=" + line.domain_at(server);
    } else if (line.is_servers_name(uri.host)) {
        uri.host = line.domain_at(server);
        // The old port belonged to the other server's address.
        uri.port = 0;
    } else {
        // Addresses elsewhere come back exactly as they were given.
        return text;
    }
    return uri.text();
}

std::optional<Destination> destination_of(const Line& line, std::string_view dialled, CallAim aim) {
    const std::string link = aim == CallAim::normal ? number_in_link(dialled) : std::string();
    const std::string text = link.empty() ? as_dialled(dialled) : link;
    if (text.empty() || printable(text) != text || text.find(' ') != text.npos) return std::nullopt;
    const bool is_number = text.starts_with('+') && text.find_first_not_of("+0123456789") == text.npos;
    const bool is_address =
        is_uri(text) || aim == CallAim::ip_address || aim == CallAim::uri || text.find('@') != text.npos;
    // A plus followed by digits alone stays a number even when `aim` asks for an address.
    if (!is_address || is_number)
        return Destination{.uri = uri_of_number(line, text), .hop = line.server, .transport = line.transport()};
    Uri uri = address_in(text);
    if (!uri.valid()) return std::nullopt;
    uri.headers.clear();  // servers refuse a request that begins with them

    // Another telephone is called directly, but people of other domains through the server, as long as there is one. A
    // secure address is never called in clear.
    Destination destination{.uri = uri.text(), .transport = line.transport()};
    const bool is_secure = transport_of(uri, sip_udp) == sip_tls;
    const bool is_elsewhere = is_numeric(uri.host) && usual_form(uri.host) != line.server.address;
    const bool server_will_do = !is_elsewhere && (!is_secure || line.transport() == sip_tls);
    // While no server is known, the call goes on to the URI's own host, still with the line's
    // transport.
    if (server_will_do && line.server) {
        destination.hop = line.server;
        return destination;
    }
    // A line that uses TLS doesn't hand this on to a direct call: unless the URI asks for
    // something else, that one goes by UDP.
    if (!server_will_do) destination.transport = transport_of(uri, line.transport() == sip_tcp ? sip_tcp : sip_udp);
    destination.host = uri.host;
    destination.port = uri.port;
    if (is_numeric(uri.host)) {
        const uint16_t port = uri.port ? uri.port : usual_port(destination.transport);
        destination.hop = {uri.host, port, destination.transport, uri.host};
    }
    return destination;
}

std::string uri_of_number(uint32_t account, std::string_view number) {
    // An account is an index into `lines`. One out of range gives an empty text, just as a number
    // that can't be called does.
    if (account >= lines.size()) return {};
    const auto destination = destination_of(lines[account], number, CallAim::normal);
    return destination ? destination->uri : std::string();
}

}  // namespace zan::sip
