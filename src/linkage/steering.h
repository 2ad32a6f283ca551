// On a PC client: what the user does here to a call of the desk phone.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"

namespace zan::linkage {

// True: the phone has the call, and is asked to hang up. The call stays until it has.
bool hang_up_on_phone(Call& call);

// True: the phone has the call, and is asked to add its pictures or to remove them.
bool change_video_on_phone(Call& call, Pending request);

// The phone is asked to make a conference of the call that is talked in.
Result make_conference();

}  // namespace zan::linkage
