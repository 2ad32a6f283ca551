// At the microphone, once for all calls: takes out the echo of the loudspeaker and noise, and keeps the voice level.
#pragma once

#include <memory>
#include <mutex>

#include "platform/media/media_settings.h"
#include "platform/media/sound/echo_delay.h"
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
    EchoDelay echo_delay_;
    std::optional<std::chrono::milliseconds> last_found_;
    // What the buffers of most devices take, on the way out and in
    std::chrono::milliseconds least_delay_{125};
    uint32_t beats_ = 0;
};

}  // namespace zan::media
