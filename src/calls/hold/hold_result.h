// The client hears how it went when a call was to be held, or to go on.
#pragma once

#include "calls/call_record.h"

namespace zan {

// When the far end wouldn't take the call up again, it ends; after still_held it stays held, and so does one for help.
void tell_resume_result(Call& call, uint32_t result);

}  // namespace zan
