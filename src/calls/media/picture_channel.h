// The picture streams of a call while they run. Rates in kbit/s.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"

namespace zan {

// What the two sides left to the sound and the pictures of this call.
BandwidthLimits bandwidth_limits(const Call& call);
bool sound_shares_bandwidth(const Call& call);

// Hands a stream that was agreed on and fitted to the media engine, and tells the client of it.
Result run_picture(Call& call, const media::ChannelRecord& channel);

// A stream that runs goes on with another rate, and with the picture that this pays for. `beside_presentation`: it
// isn't the one that is looked at.
Result change_rate(Call& call, media::MediaType stream, media::Direction direction, uint32_t rate,
                   bool beside_presentation);

// A stream stands still, and goes on, without a word to the far end.
Result pause_picture(Call& call, media::Direction direction, bool on);

}  // namespace zan
