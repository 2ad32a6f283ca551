// The portal server that knows an account's rights, servers and conferences.
#pragma once

#include <cstdint>

namespace zan {

uint32_t ServiceRightAAInit();
void ServiceRightSetCancelLoginFlag(uint32_t cancelled);
void ServiceRightSetInAuth(uint32_t account, uint32_t running);
void ServiceRightStopAllAA();

// TLS cipher suites for the portal's https.
uint32_t ServiceRightSetAACipherList(const uint32_t* ids, uint32_t count);
uint32_t aaHttpsConfigCipherList(const uint32_t* ids, uint32_t count);

}  // namespace zan
