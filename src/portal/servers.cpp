#include "portal/servers.h"

#include <strings.h>

#include "common/text.h"
#include "platform/sip/sip_api.h"

namespace zan::portal {

// People write the port behind the address: "portal.example.org:8443". The one beside it is then only the usual one.
// What a browser shows ends with a slash.
static Address address_of(std::string text, uint32_t port, bool secure) {
    text = text.substr(0, text.find('/'));
    HostPort written;
    if (sip::parse_host_port(text.c_str(), &written)) return {text, port, secure};
    return {written.host, written.port ? written.port : port, secure};
}

std::optional<Address> read_address(const CALL_S_CFG_SERVER& server) {
    const std::string text(text_of(server.address));
    const size_t end = text.find("://");
    if (end == std::string::npos) return address_of(text, server.port, false);
    const std::string scheme = text.substr(0, end);
    const bool secure = strcasecmp(scheme.c_str(), "https") == 0;
    // A misspelt https must not become a login that everybody can read.
    if (!secure && strcasecmp(scheme.c_str(), "http") != 0) return {};
    return address_of(text.substr(end + 3), server.port, secure);
}

std::string Address::site() const {
    const bool is_ipv6 = host.find(':') != host.npos;
    return scheme() + (is_ipv6 ? '[' + host + ']' : host);
}

std::string url(const Address& server, std::string_view path) {
    return server.site() + ':' + std::to_string(server.port) + std::string(path);
}

}  // namespace zan::portal
