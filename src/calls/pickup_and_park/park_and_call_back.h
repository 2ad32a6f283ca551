// Calling back, and parking a call: the telephone system does it when its code is dialled. Whoever can't dial it ends
// the call that was made for it.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"

namespace zan::services {

Result register_call_back(uint32_t account, const char* number);
Result cancel_call_back(uint32_t account, const char* number);

Result park_call(Call& call);                      // the one that is talked in
Result park(uint32_t account, const char* place);  // "": wherever the system has room
Result unpark_call(Call& call, CallType type, const char* number);

}  // namespace zan::services
