// The network that this host is in, and where the stacks listen.
#pragma once

#include <cstdint>

#include "common/result.h"
#include "zan_call/config_records.h"

namespace zan {

struct LocalAddress;

// The first octet stands in the lowest byte.
struct Ipv4Network {
    uint32_t address = 0, gateway = 0, mask = 0;
};

struct Ipv6Network {
    uint8_t address[16] = {};  // all zero: none
    uint8_t gateway[16] = {};
    uint8_t prefix = 0;
};

void get_ipv4_network(Ipv4Network* network);
void get_ipv6_network(Ipv6Network* network);

// Where an account listens, as its settings say.
void get_local_address(uint32_t account, LocalAddress* address);

bool network_is_connected();
bool link_was_down();
bool link_is_up();
void forget_link_down();

// What changes them: a new address, a cable that comes or goes.
void remember_address(const CALL_S_CFG_NET_ADDRESS& address);
void remember_link(bool is_up);

// Listens where the settings say.
Result listen_on_local_address(uint32_t account, bool rebind);
Result listen_again();  // where that wasn't possible before
Result stop_listening();

// After a new address, for every account that has sockets of its own.
Result bind_ipv4();
Result bind_ipv6();
bool is_bound_to_ipv4();
bool is_bound_to_ipv6();

}  // namespace zan
