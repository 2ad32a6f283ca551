// Small things that happen to a call, handed on to the client.
#pragma once

#include <cstdint>

namespace zan {

// ---- Changes of a running call

uint32_t CallServiceModifyCall(uint32_t call_id);
uint32_t CallServiceOnModifyCallResult(uint32_t call_id, uint32_t result);
uint32_t CallServiceOnSessionModified(uint32_t call_id, uint32_t parameter);
uint32_t CallServiceOnRTPChannalCreated(uint32_t call_id);
uint32_t CallServiceOnSRTPStatChanged(uint32_t call_id, uint32_t encrypted);
uint32_t CallServicePickupIntercomCall(uint32_t call_id);
uint32_t CallServiceOnIntercomBePickUp(uint32_t call_id);

// ---- Who is on the other side

uint32_t CallServiceOnUpdateRemoteInfo(uint32_t call_id);
uint32_t CallServiceOnPickUpRemoteInfo(uint32_t call_id, const char* number, const char* name);

}  // namespace zan
