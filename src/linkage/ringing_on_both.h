// On a PC client: the server offers a call to both telephones of the user. The phone has the first word; this side
// takes the call only when the phone doesn't ring.
#pragma once

#include "calls/call_record.h"

namespace zan::linkage {

void leave_to_phone(const Call& ringing);        // what is offered here of the phone's call
void stop_offering_here(uint32_t ringing_call);  // the user has refused it on the phone
void offer_rest_here();                          // there is no phone any more

}  // namespace zan::linkage
