// The client hears that a running call has changed.
#pragma once

#include <cstdint>

namespace zan {

struct CALL_S_BASIC_CALL;

uint32_t CallServiceModifyCall(CALL_S_BASIC_CALL& call);
uint32_t CallServiceOnModifyCallResult(CALL_S_BASIC_CALL& call, uint32_t result);
uint32_t CallServiceOnSessionModified(CALL_S_BASIC_CALL& call, uint32_t parameter);
uint32_t CallServicePickupIntercomCall(CALL_S_BASIC_CALL& call);
uint32_t CallServiceOnIntercomBePickUp(CALL_S_BASIC_CALL& call);

}  // namespace zan
