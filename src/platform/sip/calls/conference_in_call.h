// What a call and the server of its conference tell each other.
#pragma once

#include "platform/sip/calls/call.h"

namespace zan::sip {

// False: the text says something else.
bool on_conference_lines(Call& call, const std::string& lines);

}  // namespace zan::sip
