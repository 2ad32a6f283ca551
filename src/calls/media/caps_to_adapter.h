// From what a call may offer to the description that the signalling stacks write and compare.
#pragma once

#include "calls/media/call_media_state.h"
#include "platform/sip/media_capabilities.h"

namespace zan {

struct MediaSettings;

AudioCapability audio_offer(const CallCapabilities& capabilities, const MediaSettings& settings);

}  // namespace zan
