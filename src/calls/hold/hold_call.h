// A call waits, and goes on.
#pragma once

#include "calls/call_record.h"

namespace zan {

struct CallIDList;

uint32_t CallBasicHoldCall(CALL_S_BASIC_CALL& call, uint32_t hold_type);
uint32_t CallBasicUnholdCall(CALL_S_BASIC_CALL& call, uint32_t hold_type);
uint32_t CallBasicHoldAllActiveCallExclude(uint32_t call_id, CallIDList* held);
uint32_t CallBasicHoldSpecialLiveCall(CALL_S_BASIC_CALL& call, CallIDList* held, uint32_t hold_type);

void remember_picture(CALL_S_BASIC_CALL& call);  // to bring it back with the sound

}  // namespace zan
