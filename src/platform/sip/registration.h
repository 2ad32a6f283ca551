// Keeps the lines registered with their servers.
#pragma once

#include "platform/sip/line.h"

namespace zan::sip {

void forget_registration(Line& line);
void on_address_changed();  // the stack listens elsewhere now

}  // namespace zan::sip
