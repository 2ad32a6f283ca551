// The network that this host is in, and where the stacks listen.
#pragma once

#include <array>
#include <cstdint>

#include "common/result.h"
#include "zan_call/config_records.h"

namespace zan {

struct LocalAddress;

// This host's addresses, as the client has told them; all zero: none. IPv4 as in_addr holds it.
using Ipv6Address = std::array<uint8_t, 16>;
uint32_t own_ipv4();
Ipv6Address own_ipv6();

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
