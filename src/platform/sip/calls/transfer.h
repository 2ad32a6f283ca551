// Sends the far end on to someone else, and follows it when it sends us.
#pragma once

#include "platform/sip/calls/call.h"
#include "platform/sip/calls/destination.h"

namespace zan::sip {

// A new call that the far end of another one has asked for.
void follow_referral(Call& call, const std::string& dialled);

void on_refer(Call& call, uint64_t id, const MessagePtr& message);
void on_refer_progress(Call& call, const Message& notify);

// Tells the one who sent us how the new call goes.
void report_to_referrer(const Call& call, uint32_t status, std::string_view reason, bool is_final);

}  // namespace zan::sip
