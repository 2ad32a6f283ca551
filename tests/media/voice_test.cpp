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
        std::mt19937 random(3);
        std::vector<Frame> played;
        double echo = 0, left = 0;
        for (size_t i = 0; i < 250; ++i) {
            Frame frame;
            for (int16_t& sample : frame) sample = static_cast<int16_t>(static_cast<int>(random() % 16000) - 8000);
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
