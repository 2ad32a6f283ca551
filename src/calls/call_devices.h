// Microphone, loudspeaker and camera of a call.
#pragma once

#include <cstdint>

namespace zan {

// The far end sees nothing while it is on.
uint32_t CallBasicSetVideoMute(uint32_t mute, uint32_t call_id);

}  // namespace zan
