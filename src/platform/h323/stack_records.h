// What passes between the service and the library of an H.323 stack, byte by byte as that one has it. Numbers are
// little-endian, rates count 100 bit/s, texts end with NUL unless they fill their place.
#pragma once

#include <cstddef>
#include <cstdint>

namespace zan::h323 {

struct StackAddress {
    uint32_t version = 0;    // 4 or 6
    // On a little-endian host the last part of the dotted form lies in bytes[0]. The bytes of an
    // IPv4 socket address are in network order and have to be turned round first.
    uint8_t bytes[16] = {};  // IPv4: a number in the order of this host
};
static_assert(sizeof(StackAddress) == 20);

// ---- Starting

struct Gatekeeper {
    uint8_t has_name = 0;
    // 256 characters and a NUL. Two bytes of padding follow, so the address starts at 260.
    char name[257] = {};
    StackAddress address;
    uint16_t port = 0;
};
static_assert(sizeof(Gatekeeper) == 284 && offsetof(Gatekeeper, port) == 280);

struct StartRecord {
    Gatekeeper gatekeeper, other_gatekeeper;
    // How many of the 20 places in `addresses` are filled.
    uint8_t address_count = 0;
    StackAddress addresses[20];
    uint32_t reserved = 0;
    // Call signalling, the control channel and the talk with the gatekeeper have a port each.
    uint16_t q931_port = 0, h245_port = 0, ras_port = 0;
    uint32_t rtp_deliver_method = 0;
    uint32_t max_bandwidth = 0;
    char language[33] = {};
    uint8_t terminal_type = 0;
    uint8_t round_trip = 0;
    uint8_t max_call_sites = 0;
    uint32_t uses_local_gatekeeper = 0;
    uint16_t gatekeeper_ras_port = 0;
    uint8_t gatekeeper_ttl = 0;
    uint8_t quick_start = 0;
    uint32_t uses_h460 = 0;
    uint32_t is_mini_mcu = 0;
};
static_assert(sizeof(StartRecord) == 1044 && offsetof(StartRecord, address_count) == 568 &&
              offsetof(StartRecord, q931_port) == 976 && offsetof(StartRecord, terminal_type) == 1025);

struct Ipv4Host {  // numbers in the order of this host
    uint32_t address = 0, mask = 0, gateway = 0;
};

struct Ipv6Host {
    uint8_t address[16] = {};
    // The length of the prefix in bits, from 0 to 128.
    uint8_t prefix = 0;
};

// The first two texts have 256 bytes and the last has 257, so a limit taken from h323_id is one
// too many for the others.
struct User {
    uint32_t single_screen = 0;
    char number[256] = {};
    char user_id[256] = {};
    char h323_id[257] = {};
};

// ---- Calls

enum LineType : uint32_t { over_ip = 3, of_telephone = 4 };  // with pictures, or without

struct CallStart {
    uint32_t bandwidth = 0;
    StackAddress address;  // or:
    char alias[257] = {};
    uint32_t type = over_ip;  // LineType
    uint8_t gateway_type = 0;
    uint32_t device_position = 0;
    uint8_t reserved[256] = {};
};
static_assert(sizeof(CallStart) == 552);

struct IncomingCall {
    uint16_t connection = 0;
    StackAddress remote_address;
    StackAddress local_address;
    uint16_t remote_port = 0;
    uint8_t e1_port = 0;
    uint32_t bandwidth = 0;
    // The length of call_id. The other texts of this record come without one and end at their NUL.
    uint16_t call_id_length = 0;
    char display_name[257] = {};
    char product[257] = {};
    char version[257] = {};
    char call_id[257] = {};
    char alias[257] = {};  // the caller's
    char local_alias[257] = {};
    uint8_t uses_h235 = 0;
    // One byte here, whereas CallStart::type has four.
    uint8_t line_type = 0;
    uint32_t from_gatekeeper = 0;
};
static_assert(sizeof(IncomingCall) == 1604 && offsetof(IncomingCall, display_name) == 54 &&
              offsetof(IncomingCall, uses_h235) == 1596 && offsetof(IncomingCall, from_gatekeeper) == 1600);

struct ConnectedCall {
    uint32_t bandwidth = 0;
    uint8_t capability_result = 0;
    uint8_t master_slave_result = 0;
    uint8_t uses_h235 = 0;
    uint32_t site_type = 0;
    uint32_t from_pstn = 0;  // a call without pictures
    // A name of 256 characters fills this place and has no NUL, so reading has to stop at the end
    // of the array. The product and the version have 257 bytes.
    char local_name[256] = {};
    char remote_name[256] = {};
    char remote_product[257] = {};
    char remote_version[257] = {};
};
static_assert(sizeof(ConnectedCall) == 1044 && offsetof(ConnectedCall, local_name) == 16 &&
              offsetof(ConnectedCall, remote_product) == 528 && offsetof(ConnectedCall, remote_version) == 785);

// ---- Servers that a gatekeeper tells of

struct ServerEntry {
    uint8_t has_name = 0;
    char name[259] = {};
    uint32_t version = 0;  // 4 or 6
    uint8_t address[16] = {};
    uint32_t reserved = 0;
};
static_assert(sizeof(ServerEntry) == 284 && offsetof(ServerEntry, version) == 260);

// The width of `count` is a parameter because the two lists differ in it: one byte at 1136 puts
// user_length at 1137, four bytes at 2272 put it at 2276.
template <size_t servers, typename Count>
struct ServerList {
    ServerEntry entries[servers];
    Count count = 0;
    // One byte, so at most 255: `user` keeps a place to spare. The password and the text are built
    // in the same way.
    uint8_t user_length = 0;
    char user[256] = {};
    uint8_t password_length = 0;
    uint8_t password[256] = {};
    uint8_t text_length = 0;
    char text[256] = {};
    uint8_t last = 0;
};
using FileServers = ServerList<4, uint8_t>;
using DirectoryServers = ServerList<8, uint32_t>;
// `last` ends the list, so its offset holds the widths of all before it: 1137 + 3 * (1 + 256) =
// 1908, and 2276 + 771 = 3047 below.
static_assert(offsetof(FileServers, count) == 1136 && offsetof(FileServers, last) == 1908);
static_assert(offsetof(DirectoryServers, count) == 2272 && offsetof(DirectoryServers, last) == 3047);

}  // namespace zan::h323
