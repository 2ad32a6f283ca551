/*
 * Turns numeric addresses into records, texts and socket addresses, and asks the system about
 * ports and routes. Both kinds of question are put with a short-lived socket: it is bound to learn
 * whether a port can be had, or connected to learn which own address leads to another machine.
 * Host names aren't resolved here, so a text that is no numeric address makes these questions
 * fail.
 */
#include "platform/sip/wire/addresses.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>

namespace zan::sip {

namespace {

// Holds an address of either family. If the text is neither, length stays 0 and the family unset,
// which is how is_numeric and is_ipv6 tell.
struct SocketAddress {
    sockaddr_storage storage{};
    socklen_t length = 0;

    SocketAddress(const std::string& address, uint16_t port) {
        if (auto* v4 = reinterpret_cast<sockaddr_in*>(&storage);
            inet_pton(AF_INET, address.c_str(), &v4->sin_addr) == 1) {
            v4->sin_family = AF_INET;
            v4->sin_port = htons(port);
            length = sizeof *v4;
        } else if (auto* v6 = reinterpret_cast<sockaddr_in6*>(&storage);
                   inet_pton(AF_INET6, address.c_str(), &v6->sin6_addr) == 1) {
            v6->sin6_family = AF_INET6;
            v6->sin6_port = htons(port);
            length = sizeof *v6;
        }
    }
    sockaddr* get() { return reinterpret_cast<sockaddr*>(&storage); }
};

// Closes its descriptor at the end of the scope, on early returns too. A copy would close it a
// second time, so it is used as a local variable.
class Socket {
public:
    Socket(int family, int type) : descriptor_(socket(family, type | SOCK_CLOEXEC, 0)) {}
    ~Socket() {
        if (descriptor_ >= 0) close(descriptor_);
    }
    operator int() const { return descriptor_; }

private:
    int descriptor_;
};

std::string numeric(const SocketAddress& address) {
    char text[INET6_ADDRSTRLEN] = "";
    const auto* v4 = reinterpret_cast<const sockaddr_in*>(&address.storage);
    const auto* v6 = reinterpret_cast<const sockaddr_in6*>(&address.storage);
    const void* bytes =
        address.storage.ss_family == AF_INET6 ? static_cast<const void*>(&v6->sin6_addr) : &v4->sin_addr;
    inet_ntop(address.storage.ss_family, bytes, text, sizeof text);
    return text;
}

// 0: it can't be had.
uint16_t bound_port(const std::string& address, uint16_t port, bool stream) {
    SocketAddress local(address, port);
    Socket probe(local.storage.ss_family, stream ? SOCK_STREAM : SOCK_DGRAM);
    const int on = 1;
    // Lets a TCP port count as free while old connections on it still linger. For UDP, Linux could
    // let two sockets share the port this way, and a taken one would look free.
    if (stream) setsockopt(probe, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    // Keeps an IPv6 probe on :: from clashing with an IPv4 socket on the same port.
    if (is_ipv6(address)) setsockopt(probe, IPPROTO_IPV6, IPV6_V6ONLY, &on, sizeof on);
    if (bind(probe, local.get(), local.length) != 0) return 0;
    // With port 0 the system has chosen one while binding, and this is how it becomes known.
    getsockname(probe, local.get(), &local.length);
    return ntohs(reinterpret_cast<const sockaddr_in*>(&local.storage)->sin_port);  // the same place for IPv6
}

}  // namespace

bool is_numeric(const std::string& host) { return SocketAddress(host, 0).length != 0; }

bool is_ipv6(const std::string& address) { return SocketAddress(address, 0).storage.ss_family == AF_INET6; }

// The family is set to 1 for IPv6 alone. A text that is neither leaves the record as it was made.
IpAddress record_of(const std::string& address) {
    IpAddress record;
    if (inet_pton(AF_INET, address.c_str(), record.address) == 1) return record;
    if (inet_pton(AF_INET6, address.c_str(), record.address) == 1) record.family = 1;
    return record;
}

std::string address_text(const IpAddress& address) {
    if (address.family > 1) return {};
    // Family 0 is IPv4 with 4 bytes, family 1 is IPv6 with 16.
    const size_t size = address.family == 0 ? 4 : 16;
    if (std::all_of(address.address, address.address + size, [](uint8_t byte) { return byte == 0; })) return {};
    char text[INET6_ADDRSTRLEN] = "";
    inet_ntop(address.family == 0 ? AF_INET : AF_INET6, address.address, text, sizeof text);
    return text;
}

std::string usual_form(const std::string& address) {
    const std::string text = address_text(record_of(address));
    return text.empty() ? address : text;
}

std::string own_address_towards(const std::string& address) {
    SocketAddress other(address, 9);
    Socket probe(other.storage.ss_family, SOCK_DGRAM);
    // Connecting a UDP socket sends nothing; the system just picks the route and with it the own
    // address. Without a route the result is empty.
    if (connect(probe, other.get(), other.length) != 0) return {};
    SocketAddress own("", 0);
    // getsockname wants the room there is, but the empty address has left length at 0.
    own.length = sizeof own.storage;
    getsockname(probe, own.get(), &own.length);
    return numeric(own);
}

bool is_port_free(const std::string& address, uint16_t port, bool stream) {
    return bound_port(address, port, stream) != 0;
}

// The probe is closed on return, so the port is no longer held when the caller gets its number.
uint16_t free_port(const std::string& address, bool stream) { return bound_port(address, 0, stream); }

}  // namespace zan::sip
