// What a call offers of sound and picture, and what both sides agree on.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"

namespace zan {

struct MediaComparison;
struct StreamOffer;

struct CapabilityControl {
    bool sets_video = false;
    bool new_srtp_key = false;  // make a new key
    bool video_added = false;   // an add-video request has just been accepted
};
void copy_global_capabilities(Call& call);  // when the call is created
Result offer_capabilities(Call& call, const CapabilityControl* control);
bool can_have_video(const Call& call);  // if the far end wants it too
Result reset_bfcp_capability(Call& call);

// The signalling has compared what both sides can do.
void on_capabilities_agreed(Call& call, MediaComparison* result);

// The far end doesn't pass the right to present the way that was offered: another may suit it.
void offer_other_floor_transport(Call& call);

// `sound`: what both sides can do; `bandwidth`: of the far end's session, kbit/s.
void fit_to_low_bandwidth(Call& call, const StreamOffer& sound, uint32_t bandwidth);

}  // namespace zan
