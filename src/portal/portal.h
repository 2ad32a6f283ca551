// The portal server that knows an account's rights, servers and conferences.
#pragma once

#include <cstdint>

namespace zan {

uint32_t ServiceRightAAInit();
uint32_t ServiceRightAuthorize(uint32_t account, const char* user, const char* password, const char* server,
                               uint32_t mode);
uint32_t StartADAccountAuthorize(uint32_t account, const char* user, const char* password);
void ServiceRightSetCancelLoginFlag(uint32_t cancelled);
void ServiceRightSetInAuth(uint32_t account, uint32_t running);
void ServiceRightStopAllAA();
uint32_t ServiceRightGetConfList(uint32_t account, uint32_t kind, uint32_t page);
uint32_t ServiceRightGetConfListForAll();

// TLS cipher suites for the portal's https.
uint32_t ServiceRightSetAACipherList(const uint32_t* ids, uint32_t count);
uint32_t aaHttpsConfigCipherList(const uint32_t* ids, uint32_t count);
void AA_FreeCallCtrlCipherList();

}  // namespace zan
