// A desk phone paired with this client: calls can be carried by either of the two.
#pragma once

#include <cstdint>

#include "calls/stage_arguments.h"

struct CALL_S_CALL_INFO;

namespace zan {

// Whether the desk phone carries this call.
uint32_t CallLinkageIsJointCall(uint32_t call_id);

// 0: the pairing has dealt with the call, the client hears of it from there.
uint32_t CallLinkageOnIncomingCall(uint32_t call_id, const PA_S_CONNECTION_INFO* caller, const CALL_S_CALL_INFO* info);
uint32_t CallLinkageGetPendingLinkCall(uint32_t account);  // 1: the phone is placing a call
uint32_t CallBasicIsExistPCJointRingingCall(const PA_S_CONNECTION_INFO* caller);

void CallLinkageDestroyLinkCall(uint32_t call_id);
uint32_t CallLinkageJointStateNotify(uint32_t call_id, uint32_t notice, const char* text, const void* extra);
uint32_t CallBasicJointStateNotify(uint32_t notice, uint32_t account, const char* text);  // about no call
uint32_t CallLinkageReportLogon(uint32_t account);

}  // namespace zan
