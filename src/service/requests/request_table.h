// Requests that come as messages, by their number, from their arrival to the function that serves them. The functions
// of the C interface that name their function themselves don't pass here (service/client_work.h).
#pragma once

#include "messages/call_message.h"

namespace zan {

// From here on requests are taken; they wait until the call thread runs.
uint32_t open_requests();

// From here on clients are told that nobody serves them; the stacks go on.
void refuse_requests();

// Afterwards every waiting client has its answer or an error.
void close_requests();

// False: nobody does what this request asks for.
bool is_served(uint32_t id);

}  // namespace zan
