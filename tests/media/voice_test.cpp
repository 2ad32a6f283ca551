// What the microphone's processing does to a voice, an echo and noise.

#include <gtest/gtest.h>

#include <random>

#include "platform/media/sound/voice_processing.h"

namespace zan::media {

namespace {

// The mean square of a frame, so frames of different length can be compared.
double power(const Frame& frame) {
    double sum = 0;
    for (const int16_t sample : frame) sum += static_cast<double>(sample) * sample;
    return sum / static_cast<double>(frame.size());
}

// A voice that nobody has: syllables of several pitches and vowels, with pauses between them.
class Syllables {
public:
    explicit Syllables(uint32_t rate) : rate_(rate) {}
    // Fills the frame and goes on where the last one ended, so a syllable may span several frames.
    // Both at_ and end_ start at 0, which makes the first sample begin a syllable.
    void operator()(Frame& frame) {
        for (int16_t& sample : frame) {
            if (at_ == end_) begin();
            double sum = 0;
            // Past length_ no tone is added, so the sum stays 0 and the rest up to end_ is
            // silence.
            for (size_t tone = 0; at_ < length_ && tone < tones_.size(); ++tone)
                sum += tones_[tone] * std::sin(static_cast<double>((tone + 1) * at_) * pitch_ * 2 * M_PI / rate_);
            const double place = static_cast<double>(at_++) / static_cast<double>(length_);
            // The half sine rises from 0 and falls back to it, so syllables start and end without
            // a click. The weights of the tones add up to about 6 at most, which keeps samples
            // below 18000 and within 16 bits.
            sample = static_cast<int16_t>(3000 * std::sin(M_PI * place) * sum);
        }
    }

private:
    // Draws the next syllable and its pause. The upper bound of between() is excluded: a syllable
    // takes 125 to 349 ms, which for 200 ms at 16000 Hz is 3200 samples.
    void begin() {
        const auto between = [this](uint32_t low, uint32_t high) { return low + random_() % (high - low); };
        at_ = 0;
        length_ = between(125, 350) * rate_ / 1000;
        end_ = length_ + between(40, 300) * rate_ / 1000;
        pitch_ = between(90, 180);
        const double peaks[] = {1.0 * between(300, 800), 1.0 * between(900, 2300)};
        for (size_t tone = 0; tone < tones_.size(); ++tone) {
            tones_[tone] = 0;
            // Multiples of the pitch are loud near one of the two peaks. With a pitch of 100 and a
            // peak at 500 Hz, the fifth tone gets 1 from that peak and its neighbours 0.64.
            for (const double peak : peaks)
                tones_[tone] += std::exp(-std::pow((static_cast<double>(tone + 1) * pitch_ - peak) / 150, 2));
        }
    }

    const uint32_t rate_;
    // A fixed seed gives the same speech in each run, so the limits below don't depend on luck.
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
        uint32_t rate = usual_rate;
    };
    for (const auto& [is_on, delay, rate] :
         {Case{false, 4}, {true, 4}, {true, 6}, {true, 9}, {false, 4, 48000}, {true, 4, 24000}, {true, 6, 48000}}) {
        SCOPED_TRACE(std::to_string(delay) + " beats at " + std::to_string(rate));
        VoiceCleaner cleaner;
        cleaner.set({.noise_reduction = 0, .echo_cancelling = is_on, .gain_control = false});
        Syllables speak(rate);
        std::vector<Frame> played;
        double echo = 0, left = 0;
        for (size_t i = 0; i < 250; ++i) {
            Frame frame(rate);
            speak(frame);
            played.push_back(frame);
            // The microphone hears what was played delay beats ago, and silence until then.
            Frame mic = i < delay ? Frame(rate) : played[i - delay];
            scale(mic, 0.3f);
            // The first 150 beats don't count, as the cleaner needs time to learn the way of the
            // echo.
            if (i >= 150) echo += power(mic);
            cleaner.clean(mic);
            if (i >= 150) left += power(mic);
            // The cleaner hears of a frame only after it has cleaned the microphone's frame of the
            // same beat. The echo of this one comes delay beats later.
            cleaner.played(frame);
        }
        if (is_on)
            EXPECT_LT(left, echo / 50) << "17 dB less";
        else
            EXPECT_EQ(left, echo);
    }
}

// Milliseconds from the loudspeaker's sound to its echo; the buffers on the way take 65 of them.
class EchoOfADevice : public testing::TestWithParam<std::pair<size_t, uint32_t>> {};
INSTANTIATE_TEST_SUITE_P(VoiceCleaner, EchoOfADevice,
                         testing::Values(std::pair(70, 16000), std::pair(145, 16000), std::pair(280, 16000),
                                         std::pair(400, 16000), std::pair(145, 24000), std::pair(70, 48000),
                                         std::pair(280, 48000)));

TEST_P(EchoOfADevice, IsGoneWithinThreeSecondsInEveryCall) {
    VoiceCleaner cleaner;
    cleaner.set({.noise_reduction = 0, .echo_cancelling = true, .gain_control = false});
    const auto [delay, rate] = GetParam();
    Syllables speak(rate);
    // The cleaner stays the same for all four calls, while the echo starts afresh behind new
    // silence. What was learnt in one call must not spoil the next.
    for (int call = 1; call <= 4; ++call) {
        // Leading silence makes the delay: 70 ms at 16000 Hz are 1120 samples, and what is played
        // lands behind them.
        std::vector<int16_t> played(delay * rate / 1000);
        double echo = 0, left = 0;
        for (size_t i = 0; i < 400; ++i) {
            Frame mic(rate), frame(rate);
            // Reads one frame before this beat's own is appended, which stays within the vector
            // only because each delay is longer than a frame.
            std::copy_n(played.begin() + static_cast<ptrdiff_t>(i * mic.size()), mic.size(), mic.begin());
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
        Frame mic(usual_rate);
        // Even noise from -300 to 299. The remainder becomes an int before 300 is taken off, as an
        // unsigned number would wrap around below zero.
        for (int16_t& sample : mic) sample = static_cast<int16_t>(static_cast<int>(random() % 600) - 300);
        if (i >= 300) noise += power(mic);
        cleaner.clean(mic);
        if (i >= 300) left += power(mic);
    }
    // The noise has a mean square of about 30000, so less than 3000 may be left, 10 dB down.
    EXPECT_LT(left, noise / 10);
}

}  // namespace zan::media
