#include "platform/media/sound/voice_processing.h"

// The library knows its options by the address of a variable in this header: ours and its own must be the same one.
#pragma GCC visibility push(default)
#include <webrtc/modules/audio_processing/include/audio_processing.h>
#pragma GCC visibility pop

#include <webrtc/modules/interface/module_common_types.h>

#include <algorithm>
#include <cstring>
#include <utility>

#include "common/log.h"

namespace zan::media {

namespace {

constexpr size_t half = frame_samples / 2;  // it works in steps of 10 ms

void take_part(const Frame& frame, size_t from, webrtc::AudioFrame& part) {
    part.num_channels_ = 1;
    part.sample_rate_hz_ = engine_rate;
    part.samples_per_channel_ = half;
    std::memcpy(part.data_, &frame[from], half * sizeof(int16_t));
}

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
    webrtc::AudioFrame part;
    for (const size_t from : {size_t{0}, half}) {
        take_part(frame, from, part);
        processing_->AnalyzeReverseStream(&part);
    }
}

void VoiceCleaner::clean(Frame& frame) {
    const std::lock_guard lock(mutex_);
    if (!processing_) return;
    if (settings_.echo_cancelling) echo_delay_.heard(frame);
    webrtc::AudioFrame part;
    for (const size_t from : {size_t{0}, half}) {
        take_part(frame, from, part);
        processing_->set_stream_delay_ms(static_cast<int>(least_delay_.count()));
        if (processing_->ProcessStream(&part) == webrtc::AudioProcessing::kNoError)
            std::memcpy(&frame[from], part.data_, half * sizeof(int16_t));
    }
}

}  // namespace zan::media
