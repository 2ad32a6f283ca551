// What both sides of a call can do, as clients see it and may change it.
#pragma once

#include <string>

#include "common/stream_offer.h"
#include "zan_call/media_records.h"

namespace zan {

CALL_S_USER_CAP_SET shown_capabilities(const StreamOffer& sound);
CALL_S_USER_CAP_SET shown_capabilities_of_far_end(StreamOffer sound);

// What a client took out of the common set isn't used in the call.
void take_out(const CALL_S_USER_CAP_SET& set, StreamOffer& sound);

// The codecs in it, with commas between them.
std::string sound_codecs_in(const CALL_S_USER_CAP_SET& set);

// Clients count directions in their own way: 4 both, 1 send, 2 receive, 0 inactive.
uint32_t client_send_mode(MediaDirection direction);

}  // namespace zan
