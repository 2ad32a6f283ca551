// What this side as a whole is doing: nothing, one call, a conference elsewhere, or joining two calls itself.
// The media engine runs its own conference for the last three.
#pragma once

#include <cstdint>

#include "common/result.h"

namespace zan {

struct Call;

// 0 no call, 1 one call, 2 in a conference elsewhere, 3 joining two calls.
uint32_t endpoint_call_state();

// Rows of the stage table.
void follow_connected_call(Call& call);
void follow_ended_call(Call& call);

// The far end has said that it is a conference.
void on_multipoint_reported(Call& call);

}  // namespace zan
