// The client hears how it went when a call was to be held, or to go on.
#pragma once

#include "calls/call_record.h"

namespace zan {

// A refusal that changes nothing: both sides asked at once, or this side had no time for it. It can be tried again.
constexpr uint32_t still_held = 491;

// 0: it did.
void tell_hold_result(Call& call, uint32_t result);
// When the far end wouldn't take the call up again, it ends; after still_held it stays held, and so does one for help.
void tell_resume_result(Call& call, uint32_t result);

}  // namespace zan
