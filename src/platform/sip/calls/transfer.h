// Sends the far end on to someone else, and follows it when it sends us.
#pragma once

#include "platform/sip/calls/call.h"
#include "platform/sip/calls/destination.h"

namespace zan::sip {

// A new call that the far end of another one has asked for.
void follow_referral(Call& call, const std::string& dialled);

void on_refer(Call& call, uint64_t id, const MessagePtr& message);
void on_refer_progress(Call& call, const Message& notify);

// The far end had held the call to go where it was sent, and is back: by now it knows how that went.
void returns_from_transfer(Call& call);

// A far end hangs up. It may be the target of a transfer, whose place in our call another one takes ...
void target_leaves(const Call& call);
// ... or be transferred itself. True: it gets a moment for its last word on that, and the end is reported then.
bool leaves_in_transfer(Call& call);
// Nobody will say any more how a transfer went: it has failed, unless the far end had agreed to call somebody new.
void end_untold_transfer(Call& call);

// Tells the one who sent us how the new call goes. After the last word nothing more is said of it.
void report_to_referrer(Call& call, uint32_t status, std::string_view reason, bool is_final);
// It has come to nothing, if nobody has said so yet.
void report_end_to_referrer(Call& call, uint32_t status);

}  // namespace zan::sip
