// What a conference server says of its conference, when it invites or takes a call over.
#pragma once

#include "platform/sip/calls/call.h"

namespace zan::sip {

ConferenceFocus focus_of(const Line& line, const Message& message);

// The far end becomes a conference, or another one.
bool moves_call(const Call& call, const ConferenceFocus& conference);
void tell_new_conference(Call& call, const Message& change);

}  // namespace zan::sip
