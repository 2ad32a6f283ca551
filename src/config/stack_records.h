// What the settings say about this host and its media lines, in the records that the stacks ask for.
#pragma once

#include <cstdint>

#include "platform/sip/sip_records.h"

namespace zan {

// Where the stacks listen. IPv4 addresses are numbers in network order.
struct LocalAddress {
    uint8_t has_ipv4 = 0;
    uint32_t ipv4 = 0;
    uint32_t ipv4_mask = 0;
    uint8_t has_ipv6 = 0;
    uint8_t ipv6[16] = {};
    uint8_t ipv6_gateway[16] = {};
    uint8_t ipv6_prefix = 0;
    uint16_t udp_port = 0;
    uint16_t tcp_port = 0;
    uint16_t tls_port = 0;
    uint32_t all_zero_address = 0;  // bind to every address of the host
    uint32_t port_adaptive = 0;     // a busy port gives way to the next free one
    uint32_t tls_port_set = 0;
    uint32_t tcp_listen = 0;
    uint16_t first_port = 25000;
    uint16_t last_port = 25512;
    uint32_t firewall_mode = 0;
};

// How a SIP account writes its media lines, as the SIP stack asks for it.
using MediaLineSettings = SIP_S_MEDIA_CAP_CFG;

// False, and nothing changed, for a text that is no IP address.
bool read_address(const char* text, PA_S_IP_ADDR& address);

}  // namespace zan
