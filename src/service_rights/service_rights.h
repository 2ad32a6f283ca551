// Which features an account may use, and whether it counts as logged in.
#pragma once

#include <cstdint>

namespace zan {

uint32_t ServiceRightInit();
void ServiceRightUnInit();

// 0 logged out, 2 logged in, 3 logged in with the rights from a portal.
void ServiceRightSetLoginState(uint32_t state);
uint32_t ServiceRightIsLoggedIn();

void ServiceRightSetEnableLogout(uint32_t enable);
void ServiceRightSetNetworkEnv(uint32_t environment);

// Told by the accounts when a registration ends, before the client hears of it.
void ServiceRightOnRegisterResult(uint32_t account, uint32_t reason);

uint32_t ServiceRightNotifyRightChanged(uint32_t account, uint32_t right, const void* before, const void* after);
uint32_t ServiceRightSetRegisterInfo(uint32_t account, uint32_t right, uint32_t registered, const char* number);

}  // namespace zan
