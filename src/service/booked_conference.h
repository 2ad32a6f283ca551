// The portal has made a conference, and a conference control has this client call there.
#pragma once

#include "messages/call_message.h"

namespace zan {

uint32_t enter_booked_conference(const CallMessage& message);

}  // namespace zan
