// Where packets go to or come from: address and port, IPv4 in its mapped form, so that one type serves both.
#pragma once

#include <netinet/in.h>
#include <sys/socket.h>

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace zan::media {

struct Endpoint {
    in6_addr address{};
    uint16_t port = 0;

    bool operator==(const Endpoint& other) const;
    explicit operator bool() const { return port != 0; }
    bool is_ipv4() const;
    bool has_address_of(const Endpoint& other) const;
    Endpoint with_port(uint16_t other) const { return {address, other}; }
    std::string text() const;  // the address alone
};

// A numeric address; names are the signalling side's business.
std::optional<Endpoint> parse_endpoint(std::string_view address, uint16_t port);

Endpoint endpoint_of(const sockaddr_storage& address);

// For a socket of this family; answers the length, 0 when it can't reach the address.
socklen_t fill(sockaddr_storage& out, const Endpoint& endpoint, int socket_family);

}  // namespace zan::media
