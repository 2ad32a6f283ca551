// What is true while no portal server is spoken to: nothing can be asked there.

#include "absent/portal.h"
#include "zan_call/errors.h"

namespace zan {

uint32_t ServiceRightAAInit() { return 0; }
void ServiceRightSetCancelLoginFlag(uint32_t) {}
void ServiceRightSetInAuth(uint32_t, uint32_t) {}
void ServiceRightStopAllAA() {}

// The store keeps the cipher list for it; no connection exists that could use a weaker one.
uint32_t ServiceRightSetAACipherList(const uint32_t*, uint32_t) { return 0; }
uint32_t aaHttpsConfigCipherList(const uint32_t*, uint32_t) { return 0; }

}  // namespace zan
