// Ending one call or all of them.
#pragma once

#include <cstdint>

namespace zan {

// Ends the call after the message being handled: safe wherever the call is still in use.
uint32_t CallServiceInternalHangupCall(uint32_t call_id);

uint32_t CallServiceClearAll();  // ends every service and every call

}  // namespace zan
