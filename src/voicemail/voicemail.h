// Visual voicemail: the client shows the messages of a mailbox, forwards and deletes them.
//
// For the call thread. 0: the server will be asked; how it went comes as an event that names the message.
#pragma once

#include "common/result.h"
#include "zan_call/accounts.h"

namespace zan::voicemail {

// The client reads the list from /var/visualvoicemaillist.xml.
Result list(const call_s_vvm_query_msg* request);

Result forward(const call_s_vvm_fwd_msg* request);
Result remove(const call_s_vvm_del_msg* request);

}  // namespace zan::voicemail
