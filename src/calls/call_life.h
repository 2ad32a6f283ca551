// From the first ring to the end: the client hears of each step, then the services that wait for it.
#pragma once

#include <cstdint>

namespace zan {

struct PA_S_CALL_END_INFO;
struct PA_S_CONNECTION_INFO;

// Rows of the stage table.
uint32_t CallServiceCheckIncomingCall(uint32_t call_id, const PA_S_CONNECTION_INFO* caller);  // 1: dealt with already
uint32_t CallServiceOnIncommingCall(uint32_t call_id, const PA_S_CONNECTION_INFO* caller);
uint32_t CallServiceOnOutgoingCall(uint32_t call_id);
uint32_t CallServiceOnConnectedCall(uint32_t call_id);
uint32_t CallServiceOnEndCall(uint32_t call_id, const PA_S_CALL_END_INFO* end);
uint32_t CallServiceOnDestroyCall(uint32_t call_id);

uint32_t CallServiceOnRingbackCall(uint32_t call_id, uint32_t parameter, const char* preset_message);

}  // namespace zan
