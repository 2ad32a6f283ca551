// What this side as a whole is doing: nothing, one call, a conference elsewhere, or joining two calls itself.
#pragma once

#include <cstdint>

namespace zan {

struct Call;

// Clients know these numbers.
enum class EndpointState : uint32_t { no_call, one_call, conference_elsewhere, conference_here };
EndpointState endpoint_call_state();

// Rows of the stage table.
void follow_connected_call(Call& call);
void follow_ended_call(Call& call);

// The far end has said that it is a conference.
void on_multipoint_reported(Call& call);

}  // namespace zan
