// Whether an incoming call may ring, and what the client hears of one that may not.
#pragma once

#include <cstdint>

namespace zan {

struct CALL_S_BASIC_CALL;
struct PA_S_CONNECTION_INFO;

// To this host's address instead of through a server.
bool came_straight(const PA_S_CONNECTION_INFO& info);

// A secretary's telephone rings for the boss.
uint32_t callbasicSetIncomeCallSCA4OVEX1(uint32_t account, CALL_S_BASIC_CALL& call);

void callbasicNotifyInCallRejected(const PA_S_CONNECTION_INFO& info, uint32_t cause);

}  // namespace zan
