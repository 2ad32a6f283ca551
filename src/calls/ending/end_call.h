// Calls end: one, or all of a kind.
#pragma once

#include "calls/call_record.h"

namespace zan {

uint32_t CallBasicSetEndCallReason(CALL_S_BASIC_CALL& call, uint32_t cause, uint32_t reason);
uint32_t CallBasicEndCall(CALL_S_BASIC_CALL& call);

void CallBasicEndAllIdelStateCall();
void CallBasicEndAllIdelStateCallExclude(uint32_t call_id);
void CallBasicEndAllAswInStateCall();
void CallBasicEndAllAswInStateCallExclude(uint32_t call_id);
void CallBasicEndCallByState(uint32_t state);
void CallBasicEndOutgoingCalls();
void CallBasicEndLiveCalls();
void CallBasicEndHeldCalls();

// The last thing that happens to a call.
uint32_t CallBasicDestroyCall(CALL_S_BASIC_CALL& call);

}  // namespace zan
