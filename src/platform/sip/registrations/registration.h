// Keeps the lines registered with their servers.
#pragma once

#include "platform/sip/lines/line.h"

namespace zan::sip {

void withdraw_registration(Line& line);  // who was let in once may still be called here
void forget_registration(Line& line);
void leave_silent_server(Line& line);  // for another of its addresses: calls don't come from there any more either
bool may_have_line(uint32_t account);  // a server: it was told, and has neither refused nor forgotten it
void register_again();                 // all lines: servers may not reach us any more where they did
void network_has_gone();               // and stays away: nobody is reached at his line

// One of the five has no answer for a call. That goes on to another, and so does the line.
void leave_server(Line& line, uint32_t silent);

}  // namespace zan::sip
