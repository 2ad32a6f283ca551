/*
 * Runs every sample of a frame through a chain of filters made from the equalizer's settings, and
 * writes it back in place. The filters depend on the sample rate too, so the chain is built anew
 * when settings arrive and when a frame comes with another rate. One mutex covers settings, chain
 * and filter memory.
 */
#include "platform/media/sound/tone_control.h"

#include <numbers>
#include <utility>

namespace zan::media {

// A peak or a dip around the frequency, with nothing changed far from it.
ToneControl::Band ToneControl::band(double frequency, double gain, double quality, uint32_t rate) {
    // The gain in the middle of the band is this squared, hence 40 and not 20: 12 dB give about 2
    // here and a peak of about 4.
    const double amplitude = std::pow(10, gain / 40);
    const double angle = 2 * std::numbers::pi * frequency / rate;
    const double width = std::sin(angle) / (2 * quality);
    const double scale = 1 + width / amplitude;
    const double middle = -2 * std::cos(angle) / scale;
    return {.b0 = (1 + width * amplitude) / scale,
            .b1 = middle,
            .b2 = (1 - width * amplitude) / scale,
            .a1 = middle,
            .a2 = (1 - width / amplitude) / scale};
}

void ToneControl::set(const Equalizer& equalizer) {
    const std::lock_guard lock(mutex_);
    equalizer_ = equalizer;
    make_bands();
}

// The caller holds the mutex. New bands start with empty memory.
void ToneControl::make_bands() {
    constexpr double quality_of_one = 1 << 26;
    constexpr int16_t most_gain = 24;  // dB
    bands_.clear();
    if (equalizer_.mode == 0) return;
    // There are none for 24 kHz: those for more go further than what is heard.
    const uint32_t wanted = rate_ == usual_rate ? usual_rate : highest_rate;
    for (const EqualizerBand& given : equalizer_.bands) {
        if (given.samplerate != wanted) continue;
        for (size_t i = 0; i < std::min<size_t>(given.nband, given.band_fo.size()); ++i) {
            const double quality = given.band_q[i] / quality_of_one;
            const int16_t gain = std::clamp<int16_t>(given.dbgain[i], -most_gain, most_gain);
            // From half the rate upwards the sine in band() is zero or negative, which makes no
            // usable filter.
            const bool can_be_heard = given.band_fo[i] > 0 && given.band_fo[i] < rate_ / 2;
            if (gain != 0 && quality > 0 && can_be_heard)
                bands_.push_back(band(given.band_fo[i], gain, quality, rate_));
        }
    }
}

void ToneControl::shape(Frame& frame) {
    const std::lock_guard lock(mutex_);
    if (std::exchange(rate_, frame.rate()) != frame.rate()) make_bands();
    if (bands_.empty()) return;
    for (int16_t& sample : frame) {
        double value = sample;
        for (Band& band : bands_) {
            const double in = value;
            value = band.b0 * in + band.before1;
            // This needs before2 of the previous sample, so it must come before the next line.
            band.before1 = band.b1 * in - band.a1 * value + band.before2;
            band.before2 = band.b2 * in - band.a2 * value;
        }
        sample = clipped(static_cast<int32_t>(std::lround(std::clamp(value, -32768.0, 32767.0))));
    }
}

}  // namespace zan::media
