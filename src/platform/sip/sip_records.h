// What the SIP stack is told about accounts, calls and addresses, and what it tells about a call. Texts end with
// a NUL.
#pragma once

#include <cstdint>

#include "common/stream_offer.h"
#include "platform/signalling/signalling_records.h"

namespace zan {

constexpr uint32_t sip_line_count = 24;
constexpr uint32_t sip_server_count = 5;  // primary, three backups, local

enum SipTransport : uint32_t { sip_udp = 0, sip_tcp = 1, sip_tls = 3 };

// ---- Lines

struct SipServer {
    char address[256] = {};
    uint16_t port = 0;
};

struct SipAccount {
    SipServer servers[sip_server_count];
    SipServer proxies[sip_server_count];
    char number[256] = {};
    char user_name[256] = {};  // for the digest
    char display_name[256] = {};
    struct {
        uint32_t registration_time = 0;      // s a registration lasts
        uint32_t registration_interval = 0;  // s between refreshes, and between tries after a failure
        uint32_t subscription_time = 0;
    } times;
    bool subscribes_to_eua = false;
};

struct SipSignallingAbilities {
    bool supports_100rel = false;
    bool allows_prack = false;
    bool allows_update = false;
    bool allows_subscribe = false;
    bool allows_notify = false;
    bool allows_info = false;
    bool allows_refer = false;
    bool allows_message = false;
    bool requires_100rel = false;  // whoever is called must be able to ring reliably
    char user_agent[32] = {};
};

struct SipSignallingManner {
    bool asserted_identity_first = false;  // P-Asserted-Identity names the caller before From does
    bool uses_tel_uri = false;
    uint32_t user_type = 0;  // 1: dialled numbers are marked as telephone numbers
    bool p_early_media = false;
};

enum SipRecovery : uint32_t {
    returns_to_first_server = 0,  // as soon as it takes the line again
    stays_with_backup = 1,        // until that fails in its turn
};

struct SipServerChoice {
    uint32_t recovery = returns_to_first_server;
    uint32_t transport = sip_udp;    // SipTransport
    bool tls_with_sip_uri = false;   // TLS, but sip: instead of sips: in every address
    uint32_t next_server_after = 0;  // s without an answer before the next server is tried
};

// Who has a call asks now and then whether the far end is still there.
struct SessionTimerSettings {
    bool is_on = false;
    uint32_t expires = 0;      // s
    uint32_t update_mode = 0;  // 1: refreshed by re-INVITE; else as the far end allows
};

// Of a request that isn't answered, in ms; 0: as usual.
struct RepetitionTimes {
    uint32_t first = 0;    // the pause before it goes out again; it doubles each time ...
    uint32_t longest = 0;  // ... up to this one, except for calls
};

// Where the stacks listen. IPv4 addresses are numbers in network order.
struct LocalAddress {
    bool has_ipv4 = false;
    uint32_t ipv4 = 0;
    bool has_ipv6 = false;
    uint8_t ipv6[16] = {};
    uint16_t port = 0;  // of UDP, and of TCP with tcp_listen
    uint16_t tls_port = 0;
    bool all_zero_address = false;  // bind to every address of the host
    bool port_adaptive = false;     // a busy port gives way to the next free one
    bool tls_port_set = false;
    bool tcp_listen = false;
};

// Everything the stack starts with.
struct SipStartSettings {
    bool opens_channels_early = false;
    SipSignallingAbilities abilities[sip_line_count];
    SipSignallingManner manners[sip_line_count];
    SipServerChoice server_choices[sip_line_count];
    SipAccount accounts[sip_line_count];
    SessionTimerSettings session_timer;
    RepetitionTimes repetition;
    char tls_root_certificate[256] = {};
    uint32_t dscp = 0;
    LocalAddress local_address;
};

// The registrar that a line uses now.
struct SipCurrentServer {
    char address[256] = {};
    uint16_t port = 0;
};

// ---- Calls

struct HostPort {
    enum Type { none, ipv4, ipv6, name } type = none;
    char host[256] = {};
    uint16_t port = 0;
};

// ---- Settings

// How an account writes its media lines.
struct MediaLineSettings {
    uint32_t srtp_type = 0;  // 0 none, 1 required, 2 optional
    // Where the right to present is passed; 0: any port will do.
    uint16_t first_floor_port = 0, last_floor_port = 0, encrypted_floor_port = 0;
};

// What this side shows where the right to present is passed over TLS: files.
struct FloorCertificates {
    uint32_t versions = 6;         // 1 TLS 1.0, 2 TLS 1.1, 4 TLS 1.2 and later
    const char* certificate = "";  // empty: one is made
    const char* key = "";
    const char* key_password = "";
};

}  // namespace zan
