// An equalizer changes what it is told to change, and a voice can wait for its picture.

#include "media/engine_test.h"
#include "platform/media/sound/tone_control.h"

namespace zan::media {
namespace {

// The gain goes into the first filter of bands[1], in whole dB. Tuning reads it back from the same
// place.
Equalizer raising(uint16_t frequency, int16_t gain) {
    Equalizer equalizer{.paramsdirection = 2, .mode = 1};
    EqualizerBand& band = equalizer.bands[1];
    band.samplerate = usual_rate;
    band.nband = 1;
    band.band_q[0] = 1 << 26;
    band.band_fo[0] = frequency;
    band.dbgain[0] = gain;
    return equalizer;
}

// How much louder a tone is afterwards, in dB.
double gain_of(const Equalizer& equalizer, double frequency) {
    ToneControl control;
    control.set(equalizer);
    double before = 0, after = 0;
    // The samples advance time, not the loop header, so the tone runs on without a jump from one
    // frame to the next and the last frame is a whole one.
    for (size_t time = 0; time < usual_rate;) {
        Frame frame(usual_rate);
        for (int16_t& sample : frame)
            sample = static_cast<int16_t>(1000 *
                                          std::sin(6.283185307 * frequency * static_cast<double>(time++) / usual_rate));
        // This sum must come before shape(), which changes the frame in place. An amplitude of
        // 1000 leaves room: 12 dB more is about 4000, far below the limit of 16 bits.
        for (const int16_t sample : frame) before += sample * sample;
        control.shape(frame);
        for (const int16_t sample : frame) after += sample * sample;
    }
    // These are sums of squares, hence 10 and not 20: a ratio of 15.8 gives 12 dB.
    return 10 * std::log10(after / before);
}

}  // namespace

TEST(ToneControl, ChangesItsBandAndLittleElse) {
    const Equalizer louder = raising(1000, 12);
    EXPECT_NEAR(gain_of(louder, 1000), 12, 0.5);
    EXPECT_NEAR(gain_of(louder, 100), 0, 1);
    EXPECT_NEAR(gain_of(louder, 7000), 0, 1);
    EXPECT_NEAR(gain_of(raising(1000, -12), 1000), -12, 0.5);
    Equalizer off = louder;
    off.mode = 0;
    // Equality is exact here because equal sums give log10(1) = 0. An equalizer that is off may
    // not even round the samples differently.
    EXPECT_EQ(gain_of(off, 1000), 0);
}

class Tuning : public EngineTest {};

TEST_F(Tuning, IsKeptForEachDeviceAndToldToEverybody) {
    const Equalizer louder = raising(1000, 12);
    EXPECT_EQ(set_equalizer(louder), done);
    Equalizer now{.paramsdirection = 2};
    EXPECT_EQ(get_equalizer(&now), done);
    EXPECT_EQ(now.bands[1].dbgain[0], 12);
    // Only direction 2 was set, so direction 1 must still report mode 0.
    now.paramsdirection = 1;
    EXPECT_EQ(get_equalizer(&now), done);
    EXPECT_EQ(now.mode, 0u);

    EXPECT_EQ(set_speaker_volume(30), done);
    const auto told = notice<SpeakerVolumeChanged>();
    ASSERT_TRUE(told);
    EXPECT_EQ(told->value, 30u);
    EXPECT_EQ(mute_microphone_device(true), done);
    EXPECT_TRUE(notice<MicMuteChanged>());
}

}  // namespace zan::media
