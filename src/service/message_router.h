// Brings a message to whom it concerns: call control, or the stack that posted it to itself.
#pragma once

#include "messages/call_message.h"

namespace zan {

// On a call thread, under the call lock.
void route_message(const CallMessage& message);

// How the SIP stack brings work of its own threads to the call thread.
uint32_t CallMainSendMsgToSelf(uint32_t id, uint32_t parameter1, uint32_t parameter2, const void* body,
                               uint32_t length);

}  // namespace zan
