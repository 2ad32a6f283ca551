// Ending one call or all of them.
#pragma once

#include <cstdint>

namespace zan {

// Ends the call after the message being handled: safe wherever the call is still in use.
uint32_t hang_up_later(uint32_t call_id);

uint32_t end_services_and_calls();  // ends every service and every call

}  // namespace zan
