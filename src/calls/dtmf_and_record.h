// Keys pressed in a call, and its recording by the network.
#pragma once

#include "calls/call_record.h"

namespace zan {

uint32_t CallBasicSendDtmf(CALL_S_BASIC_CALL& call, uint32_t key);

uint32_t CallBasicRecordOn(CALL_S_BASIC_CALL& call);
uint32_t CallBasicRecordOff(CALL_S_BASIC_CALL& call);

}  // namespace zan
