// Codecs as clients write them: "8,0,18", the best one first.
#pragma once

#include <string_view>

#include "config/regions.h"

namespace zan {

// Fills one of the three lists. False, and nothing changed, when no codec is known.
bool choose_audio_codecs(MediaSettings& media, std::string_view text, BandwidthLevel level);

// "106,34": H.264, then H.263. Without either the stream has no codec.
enum class VideoStream { main_video, presentation };
void choose_video_codecs(MediaSettings& media, std::string_view text, VideoStream picture);

}  // namespace zan
