// The portal has made a conference, and a conference control has this client call there.
#pragma once

#include "common/result.h"
#include "messages/call_message.h"

namespace zan {

Result enter_booked_conference(const CallMessage& message);

}  // namespace zan
