// The calls there are: 24 places, and questions about who is in them.
#pragma once

#include "calls/find_call.h"
#include "common/calls_of_account.h"

namespace zan {

uint32_t CallBasicInit();
uint32_t CallBasicUninit();

// With several users there is one call at a time: a stranger's that only rings gives way.
void CallBasicMakeRoom();
FoundCall create_call(uint32_t account);

// The one that is talked in or rings; null: none outside the local conference.
const CALL_S_BASIC_CALL* current_call();
uint32_t CallBasicIsNoOtherCall(uint32_t call_id);
// 1: another call rings, talks or waits. A stranger's counts only once it has been answered.
uint32_t callbasicIsASpecialCallExclude(uint32_t call_id);
bool another_stranger_rings(uint32_t call_id);
uint32_t CallBaiscHaveRmtCtrlCall();
uint32_t CallBasicGetAccountCallIDs(uint32_t account, uint32_t* call_ids, uint32_t* count);
size_t connected_calls();
uint32_t CallBasicCheckCallNumberExist(const char* number);
uint32_t CallBasicHaveLiveRemoteConfCall();
uint32_t CallBasicCheckJointLineIsIdle(uint32_t account, uint32_t line);
uint32_t CallBasicRegisterCallNumIsCallOut(uint32_t account, const char* number, uint32_t service_type);
// 1: one more call of this kind doesn't fit; `reason` tells why.
uint32_t CallBasicCheckCallResouce(uint32_t call_type, uint32_t exists, uint32_t encryption, uint32_t* reason,
                                   uint32_t account);

}  // namespace zan
