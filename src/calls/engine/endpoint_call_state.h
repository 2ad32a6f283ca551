// See calls/call_services.h for what others may ask of it.
#pragma once

namespace zan {

void reset_endpoint_call_state();

}  // namespace zan
