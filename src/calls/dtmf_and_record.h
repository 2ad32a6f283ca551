// Keys pressed in a call, and its recording by the network.
#pragma once

#include "calls/call_record.h"

namespace zan {

uint32_t send_dtmf(Call& call, uint32_t key);

uint32_t record_on(Call& call);
uint32_t record_off(Call& call);

}  // namespace zan
