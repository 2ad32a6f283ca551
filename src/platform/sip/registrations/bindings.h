// What the servers have been told of where a line is reached. Requests that were given up may have arrived: what stood
// in them counts until the server has been told otherwise.
#pragma once

#include <string>

#include "platform/sip/lines/line.h"

namespace zan::sip {

void note_binding(Line& line, const Target& hop, const std::string& contact);
// With its answer the server has taken the contact, and forgotten the others; or it has refused it.
void settle_bindings(Line& line, const std::string& contact, bool is_accepted);

}  // namespace zan::sip
