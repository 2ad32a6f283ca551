// What is true while no portal server is spoken to: nothing can be asked there.

#include "portal/portal.h"
#include "zan_call/errors.h"

namespace zan {

uint32_t ServiceRightAAInit() { return 0; }
uint32_t ServiceRightAuthorize(uint32_t, const char*, const char*, const char*, uint32_t) {
    return CALL_E_ERR_AA_NO_SERVER;
}
uint32_t StartADAccountAuthorize(uint32_t, const char*, const char*) { return CALL_E_ERR_AA_NO_SERVER; }
void ServiceRightSetCancelLoginFlag(uint32_t) {}
void ServiceRightSetInAuth(uint32_t, uint32_t) {}
void ServiceRightStopAllAA() {}
uint32_t ServiceRightGetConfList(uint32_t, uint32_t, uint32_t) { return CALL_E_ERR_AA_NO_SERVER; }
uint32_t ServiceRightGetConfListForAll() { return CALL_E_ERR_AA_NO_SERVER; }

// The store keeps the cipher list for it; no connection exists that could use a weaker one.
uint32_t ServiceRightSetAACipherList(const uint32_t*, uint32_t) { return 0; }
uint32_t aaHttpsConfigCipherList(const uint32_t*, uint32_t) { return 0; }
void AA_FreeCallCtrlCipherList() {}

}  // namespace zan
