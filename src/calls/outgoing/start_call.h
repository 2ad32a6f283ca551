// This side calls somebody.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"

namespace zan {

struct CallAttributes {
    uint32_t protocol;  // CALL_E_PROTOCOL
    uint32_t call_type;
};
Result set_attributes(Call& call, const CallAttributes* attributes);
Result remember_callee(Call& call, uint32_t call_type, CallAim aim, const char* number);
Result start_call(Call& call);

}  // namespace zan
