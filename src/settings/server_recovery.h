// Where a domain's servers are now, as its DNS says.
#pragma once

#include <cstdint>
#include <span>

#include "config/regions.h"

namespace zan {

struct SrvAnswer {
    char target[256];
    uint16_t priority;
    uint16_t weight;
    uint32_t address_kind;  // 0: `ipv4` holds the target's address
    uint32_t ipv4;
    uint16_t port;
};

// The first four answers become the account's proxies.
void set_recovery_servers(SipAccountSettings& account, std::span<const SrvAnswer> answers);

}  // namespace zan
