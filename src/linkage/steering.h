// On a PC client: what the user does here to a call of the desk phone.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"

namespace zan::linkage {

void hang_up_on_phone(Call& call);    // asks the phone for it
void expect_phones_call(Call& call);  // it has said that it places it

// The phone is asked to make a conference of the call that is talked in.
Result make_conference();

}  // namespace zan::linkage
