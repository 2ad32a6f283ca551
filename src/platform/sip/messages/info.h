// Short notes between the two ends of a call (INFO).
#pragma once

#include "platform/sip/calls/call.h"

namespace zan::sip {

// What a client and a conference server tell each other: a line for each "name=value".
constexpr char conference_lines[] = "application/conference-control";

void on_info(Call& call, uint64_t id, const Message& message);

}  // namespace zan::sip
