#include "platform/media/sound/voice_processing.h"

// The library knows its options by the address of a variable in this header: ours and its own must be the same one.
#pragma GCC visibility push(default)
#include <webrtc/modules/audio_processing/include/audio_processing.h>
#pragma GCC visibility pop

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "common/log.h"

namespace zan::media {

namespace {

// The library works in steps of 10 ms.
class Step {
public:
    explicit Step(const Frame& frame) : length_(frame.size() / 2), form_(static_cast<int>(frame.rate()), 1) {}

    size_t length() const { return length_; }
    const webrtc::StreamConfig& form() const { return form_; }
    float* const* channels() const { return &channel_; }

    void take(const int16_t* sound) {
        for (size_t i = 0; i < length_; ++i) samples_[i] = static_cast<float>(sound[i]) / full;
    }
    void give(int16_t* sound) const {
        for (size_t i = 0; i < length_; ++i) sound[i] = clipped(static_cast<int32_t>(std::lrint(samples_[i] * full)));
    }

private:
    static constexpr float full = 32768;
    size_t length_;
    webrtc::StreamConfig form_;
    std::array<float, highest_rate / 100> samples_;
    float* channel_ = samples_.data();
};

}  // namespace

VoiceCleaner::VoiceCleaner() = default;
VoiceCleaner::~VoiceCleaner() = default;

void VoiceCleaner::set(const VoiceProcessing& settings, const EchoCancellerParams& echo) {
    const std::lock_guard lock(mutex_);
    settings_ = settings;
    echo_ = echo;
    processing_ = make();
}

std::unique_ptr<webrtc::AudioProcessing> VoiceCleaner::make() const {
    if (!settings_.noise_reduction && !settings_.echo_cancelling && !settings_.gain_control) return nullptr;
    // The library could look for the delay by itself (DelayAgnostic), but loses the echo for seconds when it does.
    webrtc::Config config;
    config.Set<webrtc::ExtendedFilter>(new webrtc::ExtendedFilter(true));
    std::unique_ptr<webrtc::AudioProcessing> made(webrtc::AudioProcessing::Create(config));
    if (!made) {
        LOG_ERROR("voice processing can't be started");
        return nullptr;
    }
    made->high_pass_filter()->Enable(true);
    made->echo_cancellation()->Enable(settings_.echo_cancelling);
    // How much of the own voice may go with the echo
    made->echo_cancellation()->set_suppression_level(
        static_cast<webrtc::EchoCancellation::SuppressionLevel>(std::min<uint8_t>(echo_.nearcleansupenergy, 2)));
    made->noise_suppression()->Enable(settings_.noise_reduction != 0);
    if (settings_.noise_reduction)
        made->noise_suppression()->set_level(
            static_cast<webrtc::NoiseSuppression::Level>(std::min(settings_.noise_reduction, 4u) - 1));
    made->gain_control()->set_mode(webrtc::GainControl::kAdaptiveDigital);
    made->gain_control()->Enable(settings_.gain_control);
    return made;
}

// An echo is found between the least delay and so much more: nearly all devices lie there from the start. For others it
// is moved once, and stays there in later calls.
void VoiceCleaner::follow_delay() {
    constexpr std::chrono::milliseconds tolerance{10}, range{170};
    const auto delay = echo_delay_.find(), before = std::exchange(last_found_, delay);
    // Two people who talk at once may sound like an echo for a moment.
    if (!delay || delay != before || (*delay + tolerance >= least_delay_ && *delay < least_delay_ + range)) return;
    least_delay_ = std::max(*delay - range / 2, std::chrono::milliseconds(0));
    // It begins anew; noise and gain go on.
    processing_->echo_cancellation()->Enable(false);
    processing_->echo_cancellation()->Enable(true);
}

void VoiceCleaner::played(const Frame& frame) {
    const std::lock_guard lock(mutex_);
    if (!processing_ || !settings_.echo_cancelling) return;
    echo_delay_.played(frame);
    constexpr uint32_t beats_between_looks = 10;
    if (++beats_ % beats_between_looks == 0) follow_delay();
    Step step(frame);
    for (const size_t from : {size_t{0}, step.length()}) {
        step.take(&frame[from]);
        processing_->AnalyzeReverseStream(step.channels(), step.length(), static_cast<int>(frame.rate()),
                                          webrtc::AudioProcessing::kMono);
    }
}

void VoiceCleaner::clean(Frame& frame) {
    const std::lock_guard lock(mutex_);
    if (!processing_) return;
    if (settings_.echo_cancelling) echo_delay_.heard(frame);
    Step step(frame);
    for (const size_t from : {size_t{0}, step.length()}) {
        step.take(&frame[from]);
        processing_->set_stream_delay_ms(static_cast<int>(least_delay_.count()));
        if (processing_->ProcessStream(step.channels(), step.form(), step.form(), step.channels()) ==
            webrtc::AudioProcessing::kNoError)
            step.give(&frame[from]);
    }
}

}  // namespace zan::media
