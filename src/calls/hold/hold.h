// Holding a call, and going back to one: whoever talks meanwhile is held first.
#pragma once

#include "calls/call_record.h"

namespace zan {

struct ServiceKind;
extern const ServiceKind holding, resuming;

namespace services {

uint32_t hold_call(Call& call, HoldType type);
uint32_t resume_call(Call& call, HoldType type);

}  // namespace services

}  // namespace zan
