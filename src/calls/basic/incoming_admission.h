// Whether an incoming call may ring, and what the client hears of one that may not.
#pragma once

#include <cstdint>

namespace zan {

struct PA_S_CONNECTION_INFO;

// To this host's address instead of through a server.
bool came_straight(const PA_S_CONNECTION_INFO& info);

void callbasicNotifyInCallRejected(const PA_S_CONNECTION_INFO& info, uint32_t cause);

}  // namespace zan
