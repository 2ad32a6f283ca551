// What the answers to a call of ours mean: it is sent on, tried elsewhere, or over.
#pragma once

#include "platform/sip/calls/call.h"

namespace zan::sip {

void send_invite(Call& call);  // by `call.dialog->hop`; nothing that an earlier one has brought counts any more
void on_answer(Call& call, const Answer& answer);
void on_refused(Call& call, const Answer& answer);  // for good

}  // namespace zan::sip
