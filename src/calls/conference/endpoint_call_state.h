// What this side as a whole is doing: nothing, one call, a conference elsewhere, or joining two calls itself.
// The media engine runs its own conference for the last three.
#pragma once

#include <cstdint>

namespace zan {

struct CALL_S_BASIC_CALL;

// 0 no call, 1 one call, 2 in a conference elsewhere, 3 joining two calls.
uint32_t CallServiceGetTerminalCallState();

// Rows of the stage table.
uint32_t CallServiceHandleTerminalStateOnConnectedCall(CALL_S_BASIC_CALL& call);
uint32_t CallServiceHandleTerminalStateOnEndCall(CALL_S_BASIC_CALL& call);

// The far end has said that it is a conference.
uint32_t CallServiceOnReportMultiPoint(CALL_S_BASIC_CALL& call);

}  // namespace zan
