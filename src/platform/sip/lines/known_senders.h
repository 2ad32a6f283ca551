// Which addresses are those of a line's servers.
#pragma once

#include "platform/sip/lines/line.h"

namespace zan::sip {

void learn_known_senders(Line& line);  // looks its servers' names up
void know_senders(Line& line, const std::vector<Target>& servers);
void tell_gate_who_is_known();

// Also for what goes out: in clear, the server of a TLS line could be anybody.
bool leads_to_server(const Line& line, const Target& hop);

}  // namespace zan::sip
