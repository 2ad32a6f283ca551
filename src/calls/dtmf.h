// Keys pressed in a call.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"

namespace zan {

Result send_dtmf(Call& call, uint32_t key);

}  // namespace zan
