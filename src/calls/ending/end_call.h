// A call ends.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"

namespace zan {

Result set_end_reason(Call& call, uint32_t cause, uint32_t reason);
Result end_call(Call& call);

// After the message being handled: safe wherever the call is still in use.
void hang_up_later(uint32_t call_id);

// The last thing that happens to a call.
void destroy_call(Call& call);

}  // namespace zan
