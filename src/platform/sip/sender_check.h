// Some messages steer the telephone: only a line's servers, and those that the user trusts, may send them.
#pragma once

#include "platform/sip/line.h"

namespace zan::sip {

void learn_known_senders(Line& line);  // looks its servers' names up
void tell_gate_who_is_known();
bool is_known_sender(const Line& line, const Target& source);

}  // namespace zan::sip
