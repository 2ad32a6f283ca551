// Small things that happen to a call, handed on to the client.
#pragma once

#include <cstdint>

namespace zan {

struct CALL_S_BASIC_CALL;

// ---- Changes of a running call

uint32_t CallServiceModifyCall(CALL_S_BASIC_CALL& call);
uint32_t CallServiceOnModifyCallResult(CALL_S_BASIC_CALL& call, uint32_t result);
uint32_t CallServiceOnSessionModified(CALL_S_BASIC_CALL& call, uint32_t parameter);
uint32_t CallServiceOnRTPChannalCreated(CALL_S_BASIC_CALL& call);
uint32_t CallServiceOnSRTPStatChanged(CALL_S_BASIC_CALL& call, uint32_t encrypted);
uint32_t CallServicePickupIntercomCall(CALL_S_BASIC_CALL& call);
uint32_t CallServiceOnIntercomBePickUp(CALL_S_BASIC_CALL& call);

// ---- Who is on the other side

uint32_t CallServiceOnUpdateRemoteInfo(CALL_S_BASIC_CALL& call);
uint32_t CallServiceOnPickUpRemoteInfo(CALL_S_BASIC_CALL& call, const char* number, const char* name);

}  // namespace zan
