// What this side as a whole is doing: nothing, one call, a conference elsewhere, or joining two calls itself.
// The media engine runs its own conference for the last three.
#pragma once

#include <cstdint>

namespace zan {

void reset_endpoint_call_state();

// 0 no call, 1 one call, 2 in a conference elsewhere, 3 joining two calls.
uint32_t CallServiceGetTerminalCallState();

// Rows of the stage table.
uint32_t CallServiceHandleTerminalStateOnConnectedCall(uint32_t call_id);
uint32_t CallServiceHandleTerminalStateOnEndCall(uint32_t call_id);

// The far end has said that it is a conference.
uint32_t CallServiceOnReportMultiPoint(uint32_t call_id);

}  // namespace zan
