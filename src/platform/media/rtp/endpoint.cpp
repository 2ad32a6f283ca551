#include "platform/media/rtp/endpoint.h"

#include <arpa/inet.h>

#include <cstring>

namespace zan::media {

bool Endpoint::operator==(const Endpoint& other) const { return port == other.port && has_address_of(other); }

bool Endpoint::has_address_of(const Endpoint& other) const {
    return std::memcmp(&address, &other.address, sizeof address) == 0;
}

bool Endpoint::is_ipv4() const { return IN6_IS_ADDR_V4MAPPED(&address); }

std::string Endpoint::text() const {
    char buffer[INET6_ADDRSTRLEN] = "";
    if (is_ipv4())
        inet_ntop(AF_INET, &address.s6_addr[12], buffer, sizeof buffer);
    else
        inet_ntop(AF_INET6, &address, buffer, sizeof buffer);
    return buffer;
}

std::optional<Endpoint> parse_endpoint(std::string_view address, uint16_t port) {
    const std::string text(address);
    Endpoint endpoint{.port = port};
    if (inet_pton(AF_INET, text.c_str(), &endpoint.address.s6_addr[12]) == 1) {
        endpoint.address.s6_addr[10] = endpoint.address.s6_addr[11] = 0xff;
        return endpoint;
    }
    if (inet_pton(AF_INET6, text.c_str(), &endpoint.address) == 1) return endpoint;
    return std::nullopt;
}

Endpoint endpoint_of(const sockaddr_storage& address) {
    if (address.ss_family == AF_INET6) {
        const auto& v6 = reinterpret_cast<const sockaddr_in6&>(address);
        return {v6.sin6_addr, ntohs(v6.sin6_port)};
    }
    const auto& v4 = reinterpret_cast<const sockaddr_in&>(address);
    Endpoint endpoint{.port = ntohs(v4.sin_port)};
    endpoint.address.s6_addr[10] = endpoint.address.s6_addr[11] = 0xff;
    std::memcpy(&endpoint.address.s6_addr[12], &v4.sin_addr, 4);
    return endpoint;
}

socklen_t fill(sockaddr_storage& out, const Endpoint& endpoint, int socket_family) {
    out = {};
    if (socket_family == AF_INET6) {
        auto& v6 = reinterpret_cast<sockaddr_in6&>(out);
        v6.sin6_family = AF_INET6;
        v6.sin6_addr = endpoint.address;
        v6.sin6_port = htons(endpoint.port);
        return sizeof v6;
    }
    if (!endpoint.is_ipv4()) return 0;
    auto& v4 = reinterpret_cast<sockaddr_in&>(out);
    v4.sin_family = AF_INET;
    std::memcpy(&v4.sin_addr, &endpoint.address.s6_addr[12], 4);
    v4.sin_port = htons(endpoint.port);
    return sizeof v4;
}

}  // namespace zan::media
