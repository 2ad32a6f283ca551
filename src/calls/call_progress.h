// What waits until a call is connected, or can be changed again.
#pragma once

#include <chrono>

namespace zan {

struct Call;

// A change that was asked for at the wrong moment.
void send_waiting_modification(Call& call, std::chrono::milliseconds pause = {});

// Conferences on a server want to know what this terminal can do: once a call.
void tell_conference_ability(Call& call);

}  // namespace zan
