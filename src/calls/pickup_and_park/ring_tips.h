// Telephones of the user's pickup group that ring now. Each one is shown for a minute at most.
#pragma once

#include <cstdint>

namespace zan {

// Type: 1 a telephone of the pickup group rings, others: it has stopped.
void on_group_ring(uint32_t account, const char* caller, const char* ringing, uint32_t type);

// Whoever is logged out can't answer for them.
void forget_group_rings(uint32_t account);

}  // namespace zan
