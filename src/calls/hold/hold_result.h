// The client hears how it went when a call was to be held, or to go on.
#pragma once

#include "calls/call_record.h"

namespace zan {

// 0: it did.
void tell_hold_result(Call& call, uint32_t result);
// When the far end wouldn't take the call up again, it ends.
void tell_unhold_result(Call& call, uint32_t result);

}  // namespace zan
