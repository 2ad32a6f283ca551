// Ending one call or all of them.
#pragma once

#include <cstdint>

namespace zan {

// Ends the call after the message being handled: safe wherever the call is still in use.
void hang_up_later(uint32_t call_id);

void end_services_and_calls();  // ends every service and every call

}  // namespace zan
