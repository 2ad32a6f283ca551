// Click to dial: the server calls a telephone of the user, and then whom he wants to reach. The client only shows how
// that goes on.
#pragma once

#include "conferences/control_text.h"

namespace zan::linkage {

void ask_for_own_numbers();  // at which the server can call the user; they come as an event

// False: the server speaks of something else.
bool on_dialling_notice(const conferences::ControlLines& notice);

}  // namespace zan::linkage
