// Every request of a client, by its number.
#pragma once

#include "messages/call_message.h"

namespace zan {

// A sender that waits always gets one answer.
void handle_request(const CallMessage& message);

}  // namespace zan
