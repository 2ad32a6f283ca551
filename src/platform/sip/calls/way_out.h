// By which server a call of ours goes, and which one is next: the backup, when the first is silent or has too much to
// do.
#pragma once

#include "platform/sip/calls/call.h"
#include "platform/sip/calls/destination.h"

namespace zan::sip {

void set_out(Call& call, const Destination& destination);

// The server that our INVITE went to may be dead.
void wait_for_first_answer(Call& call);

// True: the refusal isn't the last word. The call goes by another server, or one that was given up may still answer.
bool has_another_way(Call& call, const Answer& refusal);

// From a server that an INVITE of ours went to. Its line may have left it for its silence.
void on_sign_of_life(Call& call, uint32_t server);

// It was given up for its silence, and has answered after all.
void return_to_slow_server(Call& call, uint32_t server, const Target& hop);

}  // namespace zan::sip
