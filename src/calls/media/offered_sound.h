// What a call offers of sound.
#pragma once

#include "calls/media/call_media_state.h"

namespace zan {

struct MediaSettings;

// Samples a second that an account wants of all sound. The engine works with so many, and Opus is offered with them.
uint32_t sound_rate(const MediaSettings& settings);

// Only codecs that are switched on and that the media engine can run: a peer might choose any of them.
StreamOffer offered_sound(const MediaSettings& settings);
// As a client wishes it for one call.
StreamOffer offered_sound(const CALL_S_AUDIO_SETTING& wish);

SoundPriorities sound_priorities(const MediaSettings& settings);
// Replaces them by those for this bandwidth (kbit/s). Without thresholds nothing changes.
void order_for_bandwidth(const MediaSettings& settings, uint32_t bandwidth, SoundPriorities& priorities);

// The best first. What has no priority isn't offered.
void put_in_order(std::vector<Format>& formats, const SoundPriorities& priorities);

}  // namespace zan
