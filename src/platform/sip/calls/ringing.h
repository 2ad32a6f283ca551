// Who rings for a call of ours, and who has answered it: one number may stand for many telephones.
#pragma once

#include "platform/sip/calls/call.h"

namespace zan::sip {

void on_ringing(Call& call, const Message& answer);
void on_answered(Call& call, const Message& answer);

}  // namespace zan::sip
