// What waits until a call is connected, or can be changed again.
#pragma once

#include <chrono>

namespace zan {

struct CALL_S_BASIC_CALL;

// A change that was asked for at the wrong moment.
void send_waiting_modification(CALL_S_BASIC_CALL& call, std::chrono::milliseconds pause = {});

// Conferences on a server want to know what this terminal can do: once a call.
void tell_conference_ability(CALL_S_BASIC_CALL& call);

}  // namespace zan
