// The set of abilities that clients see and may change, and the description that the signalling stacks keep.
#pragma once

#include "platform/sip/media_capabilities.h"
#include "zan_call/media_records.h"

namespace zan {

CALL_S_USER_CAP_SET user_caps_from(uint32_t protocol, const PA_S_CAP_SET& caps, const PA_S_CAP_RESULT& result);

// Takes what the client removed or changed over into the common set.
void take_user_caps(const CALL_S_USER_CAP_SET& set, PA_S_CAP_SET& caps);

}  // namespace zan
