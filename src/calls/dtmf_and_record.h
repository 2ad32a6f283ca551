// Keys pressed in a call, and its recording by the network.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"

namespace zan {

Result send_dtmf(Call& call, uint32_t key);

Result record_on(Call& call);
Result record_off(Call& call);

}  // namespace zan
