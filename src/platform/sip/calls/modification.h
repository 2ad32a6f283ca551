// Changes of a running call.
#pragma once

#include "platform/sip/calls/call.h"

namespace zan::sip {

void on_peer_change(Call& call, uint64_t id, const MessagePtr& message);  // an INVITE or UPDATE in the call
void on_peer_change_confirmed(Call& call, const Message& ack);
void on_early_update(Call& call, uint64_t id, const Message& request, const std::optional<Description>& offer);
void ask_again_later(uint64_t id);  // something else has to be over first

// A server that is trying may die, or lose the answer: after a while the change is taken back. When that crosses the
// answer, the answer counts.
void limit_own_change(Call& call);

// Whoever ends a change calls this: what call control wanted meanwhile follows.
void send_waiting_change(Call& call);

// Both sides have asked at once. Who began the call waits longer, so that they don't meet again.
milliseconds pause_after_crossing(const Call& call);

}  // namespace zan::sip
