// What the microphone's processing does to a voice, an echo and noise.

#include <gtest/gtest.h>

#include <random>

#include "platform/media/sound/voice_processing.h"

namespace zan::media {

namespace {

double power(const Frame& frame) {
    double sum = 0;
    for (const int16_t sample : frame) sum += static_cast<double>(sample) * sample;
    return sum / frame_samples;
}

// A voice that nobody has: syllables of several pitches and vowels, with pauses between them.
class Syllables {
public:
    void operator()(Frame& frame) {
        for (int16_t& sample : frame) {
            if (at_ == end_) begin();
            double sum = 0;
            for (size_t tone = 0; at_ < length_ && tone < tones_.size(); ++tone)
                sum += tones_[tone] * std::sin(static_cast<double>((tone + 1) * at_) * pitch_ * 2 * M_PI / engine_rate);
            const double place = static_cast<double>(at_++) / static_cast<double>(length_);
            sample = static_cast<int16_t>(3000 * std::sin(M_PI * place) * sum);
        }
    }

private:
    void begin() {
        const auto between = [this](uint32_t low, uint32_t high) { return low + random_() % (high - low); };
        at_ = 0;
        length_ = between(2000, 5600);
        end_ = length_ + between(600, 4800);
        pitch_ = between(90, 180);
        const double peaks[] = {1.0 * between(300, 800), 1.0 * between(900, 2300)};
        for (size_t tone = 0; tone < tones_.size(); ++tone) {
            tones_[tone] = 0;
            for (const double peak : peaks)
                tones_[tone] += std::exp(-std::pow((static_cast<double>(tone + 1) * pitch_ - peak) / 150, 2));
        }
    }

    std::mt19937 random_{3};
    std::array<double, 19> tones_{};
    size_t at_ = 0, length_ = 0, end_ = 0;
    double pitch_ = 0;
};

}  // namespace

TEST(VoiceCleaner, TakesTheLoudspeakerOutOfTheMicrophone) {
    struct Case {
        bool is_on;
        size_t delay;  // beats; the buffers on the way take more than three
    };
    for (const auto& [is_on, delay] : {Case{false, 4}, {true, 4}, {true, 6}, {true, 9}}) {
        SCOPED_TRACE(delay);
        VoiceCleaner cleaner;
        cleaner.set({.noise_reduction = 0, .echo_cancelling = is_on, .gain_control = false});
        Syllables speak;
        std::vector<Frame> played;
        double echo = 0, left = 0;
        for (size_t i = 0; i < 250; ++i) {
            Frame frame;
            speak(frame);
            played.push_back(frame);
            Frame mic = i < delay ? Frame{} : played[i - delay];
            scale(mic, 0.3f);
            if (i >= 150) echo += power(mic);
            cleaner.clean(mic);
            if (i >= 150) left += power(mic);
            cleaner.played(frame);
        }
        if (is_on)
            EXPECT_LT(left, echo / 50) << "17 dB less";
        else
            EXPECT_EQ(left, echo);
    }
}

// Milliseconds from the loudspeaker's sound to its echo; the buffers on the way take 65 of them.
class EchoOfADevice : public testing::TestWithParam<size_t> {};
INSTANTIATE_TEST_SUITE_P(VoiceCleaner, EchoOfADevice, testing::Values(70, 145, 280, 400));

TEST_P(EchoOfADevice, IsGoneWithinThreeSecondsInEveryCall) {
    VoiceCleaner cleaner;
    cleaner.set({.noise_reduction = 0, .echo_cancelling = true, .gain_control = false});
    Syllables speak;
    for (int call = 1; call <= 4; ++call) {
        std::vector<int16_t> played(GetParam() * engine_rate / 1000);
        double echo = 0, left = 0;
        for (size_t i = 0; i < 400; ++i) {
            Frame mic, frame;
            std::copy_n(played.begin() + static_cast<ptrdiff_t>(i * frame_samples), frame_samples, mic.begin());
            scale(mic, 0.3f);
            if (i >= 150) echo += power(mic);
            cleaner.clean(mic);
            if (i >= 150) left += power(mic);
            speak(frame);
            cleaner.played(frame);
            played.insert(played.end(), frame.begin(), frame.end());
        }
        EXPECT_LT(left, echo / 1000) << "30 dB less, in call " << call;
    }
}

TEST(VoiceCleaner, TakesNoiseOut) {
    VoiceCleaner cleaner;
    cleaner.set({.noise_reduction = 4, .echo_cancelling = false, .gain_control = false});
    std::mt19937 random(3);
    double noise = 0, left = 0;
    for (int i = 0; i < 400; ++i) {
        Frame mic;
        for (int16_t& sample : mic) sample = static_cast<int16_t>(static_cast<int>(random() % 600) - 300);
        if (i >= 300) noise += power(mic);
        cleaner.clean(mic);
        if (i >= 300) left += power(mic);
    }
    EXPECT_LT(left, noise / 10);
}

}  // namespace zan::media
