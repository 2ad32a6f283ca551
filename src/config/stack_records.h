// What the settings say about this host and its media, in the records that the stacks ask for.
#pragma once

#include <cstdint>

#include "zan_call/config_records.h"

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

// Where BFCP runs: the codes of the stacks.
enum BfcpTransportCode : uint32_t { bfcp_over_tcp = 0x21, bfcp_over_tls = 0x22, bfcp_over_udp = 0x23 };

// How a SIP account writes its media lines.
struct MediaLineSettings {
    uint32_t srtp_type = 0;  // 0 none, 1 required, 2 optional
    uint32_t bfcp_enabled = 0;
    uint32_t rtp_priority = 0;
    CALL_S_CFG_IP_ADDRESS audio_address = {2, {}};  // family 2: none set
    CALL_S_CFG_IP_ADDRESS video_address = {2, {}};
    uint32_t bfcp_tls_port = 0;
    uint32_t bfcp_transport = bfcp_over_udp;
    uint32_t bfcp_tls_mode = 0;
    uint32_t firewall_mode = 0;
    uint32_t h264_single_payload_type = 0;
    uint32_t drop_port_0_lines = 0;
    uint32_t clarity_fluency = 0;
    uint32_t channels_update_dynamically = 0;
    uint32_t merge_srtp_rtp = 0;
};

}  // namespace zan
