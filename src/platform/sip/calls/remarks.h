// What is said beside a call: that the number is busy, that somebody records it, what the far end looks like.
#pragma once

#include "platform/sip/calls/call.h"

namespace zan::sip {

// Gateways play "the number is busy" before they refuse a call.
void tell_busy(const Call& call, const Message& ringing);
// Whenever the far end's description says something new.
void tell_recording(Call& call);
void tell_portrait(Call& call, const Message& message);

}  // namespace zan::sip
