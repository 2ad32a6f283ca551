// Who has sent a call on, as servers tell it in Diversion (RFC 5806) or History-Info (RFC 7044).
#pragma once

#include "platform/sip/calls/call.h"

namespace zan::sip {

void describe_forwarding(const Line& line, const Message& invite, ConnectionInfo& info);  // to us
void tell_forwarding(const Call& call, const Message& ringing);                           // of our own call

}  // namespace zan::sip
