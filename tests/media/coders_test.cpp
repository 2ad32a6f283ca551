// The coders of voices say the same, bit by bit, as those of other telephones.

#include <gtest/gtest.h>
#include <spandsp.h>

#include <cmath>
#include <random>

#include "platform/media/sound/g711.h"
#include "platform/media/sound/g722.h"

namespace zan::media {

// Both laws work on single values without memory, so trying all 65536 samples and all 256 bytes
// leaves no case open.
TEST(Coders, OfG711AreThoseOfOthers) {
    // An int counts here because an int16_t can't reach 32768, and the loop would never end. The
    // bytes below need it for the same reason.
    for (int sample = -32768; sample < 32768; ++sample) {
        ASSERT_EQ(to_ulaw(static_cast<int16_t>(sample)), linear_to_ulaw(sample)) << sample;
        ASSERT_EQ(to_alaw(static_cast<int16_t>(sample)), linear_to_alaw(sample)) << sample;
    }
    for (int byte = 0; byte < 256; ++byte) {
        ASSERT_EQ(from_ulaw(static_cast<uint8_t>(byte)), ulaw_to_linear(static_cast<uint8_t>(byte))) << byte;
        ASSERT_EQ(from_alaw(static_cast<uint8_t>(byte)), alaw_to_linear(static_cast<uint8_t>(byte))) << byte;
    }
}

TEST(Coders, OfG722AreThoseOfOthers) {
    std::minstd_rand random(1);
    // Takes no notice of the time, so each call gives the next random value. The fixed seed makes
    // every run the same.
    const auto noise = [&](double) { return std::uniform_real_distribution(-1.0, 1.0)(random); };
    // The pitch rises with time: the phase grows by about 2 * time * 1e-5 a sample, which is 0.4
    // at the end, or some 1000 Hz at 16000 samples a second.
    const auto rising_tone = [](double time) { return std::sin(time * time * 1e-5); };
    const auto clicks = [](double time) { return std::fmod(time, 200) < 100 ? 1.0 : -1.0; };
    for (const double loudness : {100, 3000, 32767})
        for (const std::function<double(double)>& sound :
             {std::function<double(double)>(noise), {rising_tone}, {clicks}}) {
            // G.722 adapts to what it has heard, so both sides start afresh for each sound. One
            // difference would otherwise spoil all that follows.
            g722_encode_state_t* other_voice = g722_encode_init(nullptr, 64000, 0);
            g722_decode_state_t* other_ear = g722_decode_init(nullptr, 64000, 0);
            G722Voice voice;
            G722Ear ear;
            // Two samples go into one byte, hence the steps of two.
            for (int time = 0; time < 20000; time += 2) {
                const int16_t said[] = {static_cast<int16_t>(loudness * sound(time)),
                                        static_cast<int16_t>(loudness * sound(time + 1))};
                uint8_t byte = 0;
                g722_encode(other_voice, &byte, said, 2);
                ASSERT_EQ(voice.encode(said[0], said[1]), byte) << loudness << " at " << time;

                int16_t theirs[2];
                g722_decode(other_ear, theirs, &byte, 1);
                const auto [first, second] = ear.decode(byte);
                // What is too loud stays so here. There it turns into its opposite, which crackles.
                constexpr int loudest = 32767;
                // With 16 bits 32770 turns into -32766 there, while it stays at 32767 here. So a
                // value at either limit passes, and others must be equal.
                for (const auto& [own, other] : {std::pair(first, theirs[0]), std::pair(second, theirs[1])})
                    ASSERT_TRUE(own == other || own == loudest || own == -loudest - 1) << loudness << " at " << time;
            }
            g722_encode_free(other_voice);
            g722_decode_free(other_ear);
        }
}

}  // namespace zan::media
