#include "portal/servers.h"

#include <strings.h>

#include "common/text.h"

namespace zan::portal {

std::optional<Address> read_address(const CALL_S_CFG_SERVER& server) {
    const std::string text(text_of(server.address));
    const size_t end = text.find("://");
    if (end == std::string::npos) return Address{text, server.port, false};
    const std::string scheme = text.substr(0, end);
    const bool secure = strcasecmp(scheme.c_str(), "https") == 0;
    // A misspelt https must not become a login that everybody can read.
    if (!secure && strcasecmp(scheme.c_str(), "http") != 0) return {};
    return Address{text.substr(end + 3), server.port, secure};
}

std::string url(const Address& server, std::string_view path) {
    return server.scheme() + server.host + ':' + std::to_string(server.port) + std::string(path);
}

}  // namespace zan::portal
