// From the first ring to the end: the client hears of each step, then the services that wait for it.
#pragma once

#include <cstdint>

namespace zan {

struct CALL_S_BASIC_CALL;
struct PA_S_CALL_END_INFO;
struct PA_S_CONNECTION_INFO;

// Rows of the stage table.
uint32_t CallServiceCheckIncomingCall(CALL_S_BASIC_CALL& call,
                                      const PA_S_CONNECTION_INFO* caller);  // 1: dealt with already
uint32_t CallServiceOnIncommingCall(CALL_S_BASIC_CALL& call, const PA_S_CONNECTION_INFO* caller);
uint32_t CallServiceOnOutgoingCall(CALL_S_BASIC_CALL& call);
uint32_t CallServiceOnConnectedCall(CALL_S_BASIC_CALL& call);
uint32_t CallServiceOnEndCall(CALL_S_BASIC_CALL& call, const PA_S_CALL_END_INFO* end);
uint32_t CallServiceOnDestroyCall(CALL_S_BASIC_CALL& call);

uint32_t CallServiceOnRingbackCall(CALL_S_BASIC_CALL& call, uint32_t parameter, const char* preset_message);

}  // namespace zan
