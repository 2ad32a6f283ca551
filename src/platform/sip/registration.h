// Keeps the lines registered with their servers.
#pragma once

#include "platform/sip/line.h"

namespace zan::sip {

void forget_registration(Line& line);
void leave_silent_server(Line& line);  // for another of its addresses: calls don't come from there any more either
void register_again();                 // all lines: servers may not reach us any more where they did

}  // namespace zan::sip
