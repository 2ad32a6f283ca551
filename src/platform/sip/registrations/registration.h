// Keeps the lines registered with their servers.
#pragma once

#include "platform/sip/lines/line.h"

namespace zan::sip {

void register_again();  // all lines: servers may not reach us any more where they did

// The way to the line's server is silent: it has other addresses, and calls don't come from there any more either.
void leave_silent_server(Line& line);

// One of the five has no answer for a call. That goes on to another, and so does the line.
void leave_server(Line& line, uint32_t silent);
void return_to_server(Line& line, uint32_t slow);  // it has answered the call after all

void end_attempt(Registration& registration);  // who hasn't answered by now isn't to take the line any more

}  // namespace zan::sip
