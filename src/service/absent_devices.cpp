// Nothing can be muted yet, and so nothing is. Nobody presents anything.

#include "adapters/media/media_adapter.h"
#include "calls/call_devices.h"
#include "calls/call_services.h"
#include "zan_call/errors.h"

namespace zan {

uint32_t CallBasicSetVideoMute(uint32_t mute, uint32_t) { return mute ? CALL_E_ERR_OPERATION_ERROR : 0; }
uint32_t CallBasicSetVideoIndex(uint32_t camera) { return MprocSetVideoIndex(0, camera); }
uint32_t CallBasicDoAuxDynamicClarityOrFluencyPolicy() { return 0; }

}  // namespace zan
