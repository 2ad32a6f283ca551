// Some messages steer the telephone: only a line's servers, and those that the user trusts, may send them.
#pragma once

#include "platform/sip/line.h"

namespace zan::sip {

void learn_known_senders(Line& line);  // looks its servers' names up
void tell_gate_who_is_known();
bool is_known_sender(const Line& line, const Target& source);

// Who gets a proof of the password can call in the user's name. `in_call`: the far end has had a word in where the
// request goes, so that only the realms count that the line's servers named before.
bool may_ask_for_password(Line& line, const Target& source, const std::string& realm, bool in_call);

}  // namespace zan::sip
