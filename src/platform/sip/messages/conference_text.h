// What conference servers and this client write to each other outside of calls: an INFO with lines of text.
#pragma once

#include "platform/sip/lines/line.h"

namespace zan::sip {

void on_conference_text(const Line& line, uint64_t id, const Message& message);

}  // namespace zan::sip
