// The network that this host is in, and where the stacks listen.
#pragma once

#include <cstdint>

#include "zan_call/config_records.h"

namespace zan {

// The first octet stands in the lowest byte.
struct Ipv4Network {
    uint32_t address = 0, gateway = 0, mask = 0;
};

struct Ipv6Network {
    uint8_t address[16] = {};  // all zero: none
    uint8_t gateway[16] = {};
    uint8_t prefix = 0;
};

void CallMainGetIPV4NetInfo(Ipv4Network* network);
void CallMainGetIPV6NetInfo(Ipv6Network* network);

uint32_t CallMainGetNetConnectedFlag();
uint32_t CallMainGetLinkDownFlag();
void CallMainClearLinkDownFlag();

// What changes them: a new address, a cable that comes or goes.
void remember_address(const CALL_S_CFG_NET_ADDRESS& address);

// Listens where the settings say.
uint32_t CallMainSetLocalAddr(uint32_t account, uint32_t rebind);
uint32_t CallMainRebindLocalAddr();
uint32_t CallMainStopLocalServer();

// After a new address, for every account that has sockets of its own.
uint32_t bind_ipv4();
uint32_t bind_ipv6();
bool is_bound_to_ipv4();
bool is_bound_to_ipv6();

// For the next start of the service.

}  // namespace zan
