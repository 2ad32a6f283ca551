#include "platform/media/sound/voice_processing.h"

// The library knows its options by the address of a variable in this header: ours and its own must be the same one.
#pragma GCC visibility push(default)
#include <webrtc/modules/audio_processing/include/audio_processing.h>
#pragma GCC visibility pop

#include <webrtc/modules/interface/module_common_types.h>

#include <cstring>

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
    std::unique_ptr<webrtc::AudioProcessing> fresh;
    if (settings.noise_reduction || settings.echo_cancelling || settings.gain_control) {
        // The delay between loudspeaker and microphone differs with every device: let it be found out.
        webrtc::Config config;
        config.Set<webrtc::DelayAgnostic>(new webrtc::DelayAgnostic(true));
        config.Set<webrtc::ExtendedFilter>(new webrtc::ExtendedFilter(true));
        fresh.reset(webrtc::AudioProcessing::Create(config));
        if (!fresh) {
            LOG_ERROR("voice processing can't be started");
        } else {
            fresh->high_pass_filter()->Enable(true);
            fresh->echo_cancellation()->Enable(settings.echo_cancelling);
            // How much of the own voice may go with the echo
            fresh->echo_cancellation()->set_suppression_level(
                static_cast<webrtc::EchoCancellation::SuppressionLevel>(std::min<uint8_t>(echo.nearcleansupenergy, 2)));
            fresh->noise_suppression()->Enable(settings.noise_reduction != 0);
            if (settings.noise_reduction)
                fresh->noise_suppression()->set_level(
                    static_cast<webrtc::NoiseSuppression::Level>(std::min(settings.noise_reduction, 4u) - 1));
            fresh->gain_control()->set_mode(webrtc::GainControl::kAdaptiveDigital);
            fresh->gain_control()->Enable(settings.gain_control);
        }
    }
    const std::lock_guard lock(mutex_);
    processing_.swap(fresh);
    cancels_echo_ = settings.echo_cancelling;
}

void VoiceCleaner::played(const Frame& frame) {
    const std::lock_guard lock(mutex_);
    if (!processing_ || !cancels_echo_) return;
    webrtc::AudioFrame part;
    for (const size_t from : {size_t{0}, half}) {
        take_part(frame, from, part);
        processing_->AnalyzeReverseStream(&part);
    }
}

void VoiceCleaner::clean(Frame& frame) {
    const std::lock_guard lock(mutex_);
    if (!processing_) return;
    webrtc::AudioFrame part;
    for (const size_t from : {size_t{0}, half}) {
        take_part(frame, from, part);
        // Buffers take 65 ms at least, cards and rooms up to twice as much again. Shorter ones are found out soon.
        constexpr int usual_delay_ms = 120;
        processing_->set_stream_delay_ms(usual_delay_ms);
        if (processing_->ProcessStream(&part) == webrtc::AudioProcessing::kNoError)
            std::memcpy(&frame[from], part.data_, half * sizeof(int16_t));
    }
}

}  // namespace zan::media
