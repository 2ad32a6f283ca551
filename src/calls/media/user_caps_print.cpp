// The abilities of a call as lines of the log.

#include <string>

#include "calls/call_media.h"
#include "calls/media/codec_catalogue.h"
#include "common/log.h"

namespace zan {

void CallBasicPrintCommCap(const CALL_S_USER_CAP_SET* set) {
    if (!set || !log::wanted(log::debug)) return;
    std::string audio;
    for (uint32_t i = 0; i < codec::audio_count; ++i)
        if (set->abAudio[i])
            audio += std::string(name_of(codec::Audio(i))) + ": bw=" + std::to_string(set->aulAudioBandwidth[i]) + ", ";
    LOG_DEBUG("Audio Cap info: %s", audio.c_str());

    std::string video;
    for (uint32_t i = 0; i < codec::video_count; ++i)
        if (set->abVideo[i])
            video += std::string(name_of(codec::Video(i))) + ": bw=" + std::to_string(set->aulVideoBandwidth[i]) + ", ";
    if (!video.empty()) LOG_DEBUG("Video Cap info: %s", video.c_str());
}

}  // namespace zan
