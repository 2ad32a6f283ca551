// From an account's settings to what one call may offer.
#pragma once

#include "calls/media/call_media_state.h"

namespace zan {

struct MediaSettings;

// Only codecs that are switched on and that the media engine can run: a peer might choose any of them.
CallCapabilities capabilities_from(const MediaSettings& settings, uint32_t max_bandwidth);

// Replaces the audio priorities by those for this bandwidth (kbit/s). Without thresholds nothing changes.
void order_audio_for_bandwidth(const MediaSettings& settings, uint32_t bandwidth, CallCapabilities& capabilities);

}  // namespace zan
