// How the sound, the picture and the presentation of a call share its bandwidth, in each direction. All in kbit/s.
#pragma once

#include <array>
#include <cstdint>

#include "platform/media/channel_record.h"

namespace zan {

struct BandwidthLimits {  // what both sides agreed on
    uint32_t total = 0;
    uint32_t picture = 0;  // 0: as much as there is
    uint32_t presentation = 0;
};

// By media type (sound, picture, presentation) and direction (receive, send)
using ChannelRates = std::array<std::array<uint32_t, 2>, 3>;

struct BandwidthShare {
    ChannelRates rates{};
    ChannelRates waiting{};  // asked for by the far end before the stream had a rate
};

// The rate that is left for one of the two picture streams, beside what the other one sends. `with_sound`: the sound
// takes its part too.
uint32_t share_sending(BandwidthShare& share, const BandwidthLimits& limits, media::MediaType stream, uint32_t wanted,
                       bool with_sound);

// As above, but the other stream gives way and takes the rest: when a presentation begins or ends.
uint32_t share_anew(BandwidthShare& share, const BandwidthLimits& limits, media::MediaType stream, uint32_t wanted,
                    bool with_sound);

uint32_t share_receiving(BandwidthShare& share, const BandwidthLimits& limits, media::MediaType stream,
                         uint32_t wanted);

// A rate that was asked for too early is taken now; answers the stream's rate.
uint32_t take_waiting(BandwidthShare& share, const BandwidthLimits& limits, media::MediaType stream,
                      media::Direction direction, bool with_sound);

}  // namespace zan
