// To find out where the sound or picture of a call is lost, it is led back to whoever sends it: here, or by the far
// end.
#pragma once

#include "common/result.h"
#include "platform/media/channel_record.h"
#include "zan_call/media.h"

namespace zan {

struct Call;

Result test_loop(const CALL_S_LOOPBACK_REQUEST* request);

// The far end has asked to hear or see itself.
Result answer_loop_request(const CALL_S_LOOPBACK_ANSWER* answer);

// What the far end says of loops, over H.323 only.
void on_loop_request(Call& call, media::MediaType media_type, media::Direction direction);
void on_loop_answered(Call& call, media::MediaType media_type, media::Direction direction, uint32_t refused);
void on_loop_ended(Call& call, media::MediaType media_type, media::Direction direction);

}  // namespace zan
