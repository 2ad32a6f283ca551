// Whom the far end may make this telephone call: the server takes each of its calls for the user's.
#pragma once

#include "platform/sip/calls/call.h"

namespace zan::sip {

bool may_send_on(const Call& call, std::string_view target);

}  // namespace zan::sip
