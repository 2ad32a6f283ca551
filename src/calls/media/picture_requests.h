// What the two sides of a picture ask of each other.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"

namespace zan {

Result request_key_frame(Call& call, media::MediaType media_type);
void on_key_frame_request(Call& call, uint32_t channel_type);
void on_freeze_request(Call& call);

}  // namespace zan
