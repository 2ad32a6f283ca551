// The engine's one kind of sound: one channel, 20 ms at a time, as many samples a second as the user wants. Nobody asks
// for that rate: it is that of the frame, and whoever gets another one than before begins anew.
#pragma once

#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <cstdint>
#include <span>
#include <string>

namespace zan::media {

constexpr uint32_t usual_rate = 16000, highest_rate = 48000;
constexpr std::chrono::milliseconds beat{20};
constexpr uint32_t beats_a_second = 50;

class Frame {
public:
    explicit Frame(uint32_t rate) : size_(rate / beats_a_second) { std::fill(begin(), end(), int16_t{0}); }
    Frame(const Frame& other) : size_(other.size_) { std::copy(other.begin(), other.end(), begin()); }
    Frame& operator=(const Frame& other) {
        size_ = other.size_;
        std::copy(other.begin(), other.end(), begin());
        return *this;
    }
    ~Frame() = default;

    uint32_t rate() const { return size_ * beats_a_second; }
    size_t size() const { return size_; }
    int16_t* data() { return samples_.data(); }
    const int16_t* data() const { return samples_.data(); }
    int16_t* begin() { return data(); }
    const int16_t* begin() const { return data(); }
    int16_t* end() { return data() + size_; }
    const int16_t* end() const { return data() + size_; }
    int16_t& operator[](size_t i) { return samples_[i]; }
    const int16_t& operator[](size_t i) const { return samples_[i]; }
    bool operator==(const Frame& other) const { return std::ranges::equal(*this, other); }

private:
    uint32_t size_;
    std::array<int16_t, highest_rate / beats_a_second> samples_;  // the first of them
};

// As GStreamer describes it
inline std::string caps_of_sound(uint32_t rate) {
    return "audio/x-raw,format=S16LE,channels=1,layout=interleaved,rate=" + std::to_string(rate);
}

inline int16_t clipped(int32_t sample) { return static_cast<int16_t>(std::clamp(sample, -32768, 32767)); }

// Several voices at once; one of them can be taken out again, so that nobody hears himself.
class Sum {
public:
    explicit Sum(uint32_t rate) : rate_(rate) {}

    void add(const Frame& frame) {
        for (size_t i = 0; i < frame.size(); ++i) samples_[i] += frame[i];
    }
    void remove(const Frame& frame) {
        for (size_t i = 0; i < frame.size(); ++i) samples_[i] -= frame[i];
    }
    Frame frame() const {
        Frame out(rate_);
        for (size_t i = 0; i < out.size(); ++i) out[i] = clipped(samples_[i]);
        return out;
    }

private:
    uint32_t rate_;
    std::array<int32_t, highest_rate / beats_a_second> samples_{};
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
