// Every request of a client, by its number.
#pragma once

#include "messages/call_message.h"

namespace zan {

// False: nobody does what this request asks for.
bool is_served(uint32_t id);

// A sender that waits always gets one answer.
void handle_request(const CallMessage& message);

}  // namespace zan
