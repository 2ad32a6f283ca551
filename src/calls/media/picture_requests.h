// What the two sides of a picture ask of each other, and what one call asks of another.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"

namespace zan {

Result request_key_frame(Call& call, media::MediaType media_type);
void on_key_frame_request(Call& call, uint32_t channel_type);
Result send_key_frame_of_call(Call& call, media::MediaType media_type);
void on_freeze_request(Call& call);
// Another call takes the place of this one, or gives it back: meanwhile its pictures stand still, both ways.
Result cover_pictures(const Call& call, bool on);

}  // namespace zan
