// Nothing can be muted yet, and so nothing is.

#include "calls/call_devices.h"
#include "zan_call/errors.h"

namespace zan {

uint32_t CallBasicSetVideoMute(uint32_t mute, uint32_t) { return mute ? CALL_E_ERR_OPERATION_ERROR : 0; }

}  // namespace zan
