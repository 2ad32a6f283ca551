// The channels of a call in the media engine: what opens each kind, and what they share.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"

namespace zan {

// Each opens one direction of its kind: in the engine, in the call's record and towards the client.
Result open_audio_channel(Call& call, const media::ChannelRecord& channel);
Result open_video_channel(Call& call, const media::ChannelRecord& channel);
Result open_presentation_channel(Call& call, const media::ChannelRecord& channel);
void on_presentation_ended(Call& call, media::Direction direction);  // in this direction
void on_slides_seen(Call& call);  // the first of a far end that may not have said that it presents

// Fills what only call control knows, so that a renegotiated channel can be compared with the one that runs.
void complete_channel(const Call& call, media::ChannelRecord& channel);

// Whether the channel must be opened anew to run like this.
bool channel_differs(const Call& call, const media::ChannelRecord& channel);

enum class ChannelEvent : uint32_t { opened = 0, closed = 1 };
void tell_client(const Call& call, media::MediaType media_type, media::Direction direction, ChannelEvent event);

// An open channel runs, or stands still. Stopping and closing answer whether it ran.
Result start_coding(Call& call, media::MediaType media_type, media::Direction direction);
bool stop_coding(Call& call, media::MediaType media_type, media::Direction direction);
bool close_channel(Call& call, media::MediaType media_type, media::Direction direction);
// The first picture of the far end could be read.
void tell_decoded(const Call& call, media::MediaType media_type, uint32_t width, uint32_t height);

// How well this call's sound and picture travel.
CALL_S_STREAM_INFO streams_of(const Call& call);

}  // namespace zan
