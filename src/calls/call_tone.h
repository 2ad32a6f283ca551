// What the user of a call hears while nobody speaks: dial tone, busy tone and the like.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"

namespace zan {

Result start_call_tone(Call& call, uint32_t tone);
void stop_call_tone(Call& call);

}  // namespace zan
