// The engine's one kind of sound: 16 kHz, one channel, 20 ms at a time.
#pragma once

#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <cstdint>
#include <span>

namespace zan::media {

constexpr uint32_t engine_rate = 16000;
constexpr size_t frame_samples = 320;
constexpr size_t longest_sound = size_t{engine_rate} * 3600;  // of a file
constexpr std::chrono::milliseconds beat{20};

using Frame = std::array<int16_t, frame_samples>;

inline int16_t clipped(int32_t sample) { return static_cast<int16_t>(std::clamp(sample, -32768, 32767)); }

// Several voices at once; one of them can be taken out again, so that nobody hears himself.
class Sum {
public:
    void add(const Frame& frame) {
        for (size_t i = 0; i < frame_samples; ++i) samples_[i] += frame[i];
    }
    void remove(const Frame& frame) {
        for (size_t i = 0; i < frame_samples; ++i) samples_[i] -= frame[i];
    }
    Frame frame() const {
        Frame out;
        for (size_t i = 0; i < frame_samples; ++i) out[i] = clipped(samples_[i]);
        return out;
    }

private:
    std::array<int32_t, frame_samples> samples_{};
};

// The sound begins as it was before, and goes on as itself: a cut would click.
inline void flow_over(std::span<const int16_t> before, std::span<int16_t> sound) {
    const auto count = static_cast<int32_t>(std::min(before.size(), sound.size()));
    for (int32_t i = 0; i < count; ++i) {
        int16_t& sample = sound[static_cast<size_t>(i)];
        sample = clipped((before[static_cast<size_t>(i)] * (count - i) + sample * i) / count);
    }
}

inline void scale(Frame& frame, float gain) {
    if (gain == 1.0f) return;
    for (int16_t& sample : frame) sample = clipped(static_cast<int32_t>(std::lround(sample * gain)));
}

// 0 silence (below -60 dB) to 100 full scale, even steps for the ear.
inline uint16_t loudness(std::span<const int16_t> samples) {
    double power = 0;
    for (const int16_t sample : samples) power += static_cast<double>(sample) * sample;
    if (samples.empty() || power == 0) return 0;
    const double decibels = 10 * std::log10(power / static_cast<double>(samples.size()) / (32768.0 * 32768.0 / 2));
    return static_cast<uint16_t>(std::clamp(100 * (decibels + 60) / 60, 0.0, 100.0));
}

}  // namespace zan::media
