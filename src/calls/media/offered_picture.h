// What a call offers of pictures.
#pragma once

#include "calls/media/call_media_state.h"

namespace zan {

struct MediaSettings;

// Only codecs that are switched on and that the media engine can run. `bandwidth`: the most that a picture takes.
StreamOffer offered_picture(const MediaSettings& settings, uint32_t account, uint32_t bandwidth,
                            media::MediaType stream = media::main_video);
// As a client wishes it for one call.
StreamOffer offered_picture(const MediaSettings& settings, const CALL_S_VIDEO_SETTING& wish,
                            media::MediaType stream = media::main_video);

PicturePriorities picture_priorities(const MediaSettings& settings, uint32_t account,
                                     media::MediaType stream = media::main_video);

// The best first; of equal ones the one that was named first.
void put_in_order(std::vector<Format>& pictures, const PicturePriorities& priorities);

}  // namespace zan
