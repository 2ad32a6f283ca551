// The right to present in a call, and the slides that follow it.
#pragma once

#include "platform/sip/sdp/call_floor.h"

namespace zan::sip {

struct Call;

// Goes by what was agreed last.
void follow_floor(Call& call);
void leave_floor(Call& call);  // which ends

}  // namespace zan::sip
