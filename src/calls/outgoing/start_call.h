// This side calls somebody.
#pragma once

#include "calls/call_record.h"

namespace zan {

struct CallAttributes {
    uint32_t protocol;  // 0 SIP, 1 H.323, 2 either
    uint32_t call_type;
};
uint32_t set_attributes(Call& call, const CallAttributes* attributes);
uint32_t remember_callee(Call& call, uint32_t call_type, uint32_t aim, const char* number);
uint32_t start_call(Call& call);

}  // namespace zan
