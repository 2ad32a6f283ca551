// What was agreed on a picture stream, fitted to the call's bandwidth and the account's wishes before the media engine
// gets it. Rates in kbit/s.
#pragma once

#include "calls/call_record.h"

namespace zan {

// The size, frame rate and peak rate: by the far end's level and by what the bandwidth pays for.
void fit_picture(const Call& call, media::ChannelRecord& channel, uint32_t frame_rate);

// The same, chosen from the account's tables for a line that got better or worse.
void follow_line(Call& call, media::ChannelRecord& channel, uint32_t frame_rate);

// Each format that may arrive gets the size of its level.
void fit_decoders(const Call& call, media::ChannelRecord& channel);

// The steps that the sender may take down from there by itself.
void choose_steps(const Call& call, media::ChannelRecord& channel);
bool uses_resolution_table(const Call& call, media::MediaType stream);

// What the far end's own limit of a stream changes, and what the account keeps back of each rate.
void obey_far_end(const Call& call, media::ChannelRecord& channel);
void keep_reserve(const Call& call, media::ChannelRecord& channel);
void leave_room_for_encryption(const Call& call, media::ChannelRecord& channel);

}  // namespace zan
