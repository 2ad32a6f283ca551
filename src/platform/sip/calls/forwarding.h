// Who has sent a call on, as servers tell it in Diversion (RFC 5806) or History-Info (RFC 7044).
#pragma once

#include "platform/sip/calls/call.h"

namespace zan::sip {

void describe_forwarding(const Line& line, const Message& invite, ConnectionInfo& info);  // to us
// The whole way of a call that came in, or of our own while it rings
void tell_forwarding(const Call& call, const Message& message);

}  // namespace zan::sip
