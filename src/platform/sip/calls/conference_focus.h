// What a conference server says of its conference, when it invites or takes a call over.
#pragma once

#include "platform/sip/calls/call.h"

namespace zan::sip {

ConferenceFocus focus_of(const Call& call, const Message& message);

// The far end becomes a conference, or another one.
bool moves_call(const Call& call, const ConferenceFocus& conference);
void tell_new_conference(Call& call, const Message& change);

// A conference that the user creates calls him. Before this telephone has dealt with any it can't know from where.
bool may_be_conference(const Call& call);

// The machine that holds the line's conferences, as far as it is known; empty: it isn't.
std::string conference_server_of(const Line& line);

}  // namespace zan::sip
