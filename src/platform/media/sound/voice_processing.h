// At the microphone, once for all calls: takes out the echo of the loudspeaker and noise, and keeps the voice level.
#pragma once

#include <memory>
#include <mutex>

#include "platform/media/media_settings.h"
#include "platform/media/sound/frame.h"

namespace webrtc {
class AudioProcessing;
}

namespace zan::media {

class VoiceCleaner {
public:
    VoiceCleaner();
    ~VoiceCleaner();

    void set(const VoiceProcessing& settings, const EchoCancellerParams& echo = {.nearcleansupenergy = 1});
    // What the loudspeaker plays now; its echo is in the frames to come.
    void played(const Frame& frame);
    void clean(Frame& frame);

private:
    std::unique_ptr<webrtc::AudioProcessing> make() const;
    void follow_delay();

    std::mutex mutex_;
    std::unique_ptr<webrtc::AudioProcessing> processing_;  // none while everything is off
    VoiceProcessing settings_;
    EchoCancellerParams echo_;
    // From the loudspeaker's sound to its echo at the microphone, as they pass here: the shortest that is looked for.
    int least_delay_ms_ = 70;
    int beyond_ms_ = 0;  // by so much the echo was later than that, a second ago
    uint32_t beats_ = 0;
};

}  // namespace zan::media
