// Where the telephone listens, and which certificates it trusts.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

struct sa;

namespace zan::sip {

struct TlsSettings {
    std::string root_certificate;  // a file; the system's own when empty
    std::string certificate, key, key_password;
    uint32_t client_versions = 6, server_versions = 6;  // 1 TLS 1.0, 2 TLS 1.1, 4 TLS 1.2 and later
    std::vector<uint32_t> ciphers;                      // numbers of TLS; empty: the usual ones
    bool anonymous = false;                             // any certificate will do

    bool operator==(const TlsSettings&) const = default;
};

struct Listening {
    std::vector<std::string> addresses;  // "0.0.0.0", "::": all that the host has, also those to come
    std::string local_address;           // of outgoing connections
    uint16_t port = 0, tcp_port = 0, tls_port = 0;
    uint32_t dscp = 0;
    TlsSettings tls;

    bool operator==(const Listening&) const = default;
};

// Replaces what was there; connections end. Addresses at which not all ports could be had stay closed: `on_failure`
// hears of them on the call thread.
void listen_on(Listening listening, std::function<void(const std::vector<std::string>& addresses)> on_failure = {});

// Whether the trusted certificate and the ciphers can be used as they are set.
bool is_usable(const TlsSettings& settings);
// The same for the telephone's own certificate, its key and the password. None is as good.
bool fits_together(const TlsSettings& settings);
// Certificate and key may stand in one file.
bool holds_key(const std::string& file);

namespace engine {

// On the library's thread.
::sa place_to_listen(const ::sa& wanted);
void close_transports();

}  // namespace engine

}  // namespace zan::sip
