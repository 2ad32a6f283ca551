// What the H.323 stack is told about this host and its user.
#pragma once

#include <array>
#include <cstdint>

#include "platform/signalling/signalling_records.h"

namespace zan {

struct H323Ipv4 {  // numbers in network order
    uint32_t address = 0, mask = 0, gateway = 0;
};

struct H323Ipv6 {
    uint8_t address[16] = {};
    uint8_t prefix = 0;
};

struct H323StartSettings {
    char address[256] = {};  // the gatekeeper's
    uint32_t port = 0;
    struct {
        uint8_t address_count = 0;
        std::array<IpAddress, 6> addresses;
    } local_ip;
    uint16_t q931_port = 0, h245_port = 0, ras_port = 0;
    uint32_t rtp_deliver_method = 0;
    uint32_t max_bandwidth = 0;  // kbit/s
    char language[33] = {};
    uint8_t terminal_type = 0;
    uint8_t round_trip = 0;
    uint8_t max_call_site_count = 0;
    uint32_t uses_local_gatekeeper = 0;
    uint16_t gatekeeper_ras_port = 0;
    uint8_t gatekeeper_ttl = 0;
    uint8_t quick_start = 0;
    uint32_t uses_h460 = 0;
    uint32_t is_mini_mcu = 0;
};

struct H323User {
    uint32_t single_screen = 0;
    char number[256] = {};
    char user_id[256] = {};
    char h323_id[257] = {};
};

}  // namespace zan
