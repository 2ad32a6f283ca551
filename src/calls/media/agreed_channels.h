// The signalling opens and closes the channels that carry a call.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"
#include "platform/media/media_api.h"

namespace zan {

// The signalling wants them opened or closed as a whole ...
void on_open_channels(Call& call);
void on_close_channels(Call& call);
// ... and then reports each one. Media types and directions are those of media::ChannelRecord.
void on_channel_opened(Call& call, const media::ChannelRecord* channel);
void on_channel_updated(Call& call, const media::ChannelRecord* channel);
void on_channel_closed(Call& call, media::MediaType media_type, media::Direction direction, bool stop_only);
// The user has put the far end on hold: what he sends is closed until the two agree on it again.
void rest_channels(Call& call);
// The far end of a stream rests, or goes on.
void on_channel_active(Call& call, uint8_t media_type, bool active);
void on_key_updated(Call& call, media::MediaType media_type, media::Direction direction, uint32_t word,
                    const media::CryptoRecord* crypto);
void on_anti_loss_capability(Call& call, media::MediaType stream_type, media::Direction direction, uint32_t method);

}  // namespace zan
