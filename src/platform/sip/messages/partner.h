// What the user's telephones on one account tell each other: an INFO with lines of text, outside of calls.
//
// They all have the same address. The server hands a message to each of them; the one that it is for accepts it, and
// the server returns that answer.
#pragma once

#include "platform/sip/lines/line.h"

namespace zan::sip {

constexpr char partner_lines[] = "application/paired-telephone";

void on_partner_message(Line& line, uint64_t id, const Message& message);

}  // namespace zan::sip
