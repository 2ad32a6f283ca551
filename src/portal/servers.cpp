#include "portal/servers.h"

#include <strings.h>

#include "common/text.h"

namespace zan::portal {

// People write the port behind the address: "portal.example.org:8443". The one beside it is then only the usual one.
static Address address_of(const std::string& text, uint32_t port, bool secure) {
    const size_t colon = text.rfind(':');
    // An IPv6 address has colons of its own.
    const bool has_port = colon != text.npos && (text.find(':') == colon || text[colon - 1] == ']');
    const std::string own = has_port ? text.substr(colon + 1) : std::string();
    if (own.empty() || own.size() > 5 || own.find_first_not_of("0123456789") != own.npos) return {text, port, secure};
    return {text.substr(0, colon), static_cast<uint32_t>(std::stoul(own)), secure};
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

std::string url(const Address& server, std::string_view path) {
    return server.scheme() + server.host + ':' + std::to_string(server.port) + std::string(path);
}

}  // namespace zan::portal
