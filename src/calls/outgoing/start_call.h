// This side calls somebody.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"

namespace zan {

Result remember_callee(Call& call, CallType type, CallAim aim, const char* number);
Result call_out(Call& call);
Result place_call_here(Call& call);  // with the sound of this telephone, whoever else could make it

}  // namespace zan
