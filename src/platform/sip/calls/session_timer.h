// Calls whose other end has vanished must not last for ever: one side asks now and then, the other hears it.
#pragma once

#include "platform/sip/calls/call.h"

namespace zan::sip {

void add_session_timer(const Call& call, Headers& headers);  // to an INVITE or UPDATE of ours

// What the two sides agreed on with an answer of the far end, or with ours.
void start_session_timer(Call& call, const Message& answer);
Headers answer_session_timer(Call& call, const Message& request);

// The line has lost its connection, and the new one has another port outside: the far ends of its calls couldn't hang
// up any more. They learn it now, and not only with the next refresh.
void tell_new_contact(const Line& line);

// Who wants to be asked every few seconds may come again with more.
bool is_session_too_short(const Message& request);
void refuse_short_session(uint64_t id);

// The far end refuses so short a time (422); the request may be sent again.
bool wants_longer_session(Call& call, const Message& answer);

}  // namespace zan::sip
