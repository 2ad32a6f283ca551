/*
 * Writes a rising tone and finds out how far up a recording still holds it. Both halves share the
 * sample rate; the reading half counts changes of sign instead of computing a spectrum. This suits
 * one pure tone at a time, and not a mixture.
 */
#include "support/sweep.h"

#include <array>
#include <cmath>

#include "platform/media/sound/sound_files.h"

namespace zan::test {

namespace {
constexpr uint32_t rate = 48000;
constexpr double lowest = 100, highest = 20000;
}  // namespace

void write_sweep(const std::string& path, int times) {
    std::vector<int16_t> samples(rate);
    double phase = 0;
    for (size_t i = 0; i < samples.size(); ++i) {
        samples[i] = static_cast<int16_t>(8000 * std::sin(phase));
        // The phase is summed up step by step, so that the pitch can climb without a jump in the
        // wave.
        phase += 2 * M_PI * (lowest + (highest - lowest) * static_cast<double>(i) / rate) / rate;
    }
    const auto file = media::WavWriter::create(path, rate);
    for (int i = 0; i < times; ++i) file->write(samples, rate);
}

double end_of_sweep(const std::string& recording) {
    constexpr size_t block = rate / 200, width = 500;  // 5 ms; Hz that are looked at as one
    constexpr double loud = 2000;
    const auto samples = media::read_sound_file(recording, rate).value_or(std::vector<int16_t>());
    std::array<bool, rate / 2 / width> is_heard{};
    for (size_t from = 0; from + block < samples.size(); from += block) {
        size_t changes = 0;  // of the sign: two in each swing
        double power = 0;
        for (size_t i = from; i < from + block; ++i) {
            changes += (samples[i] < 0) != (samples[i + 1] < 0);
            power += static_cast<double>(samples[i]) * samples[i];
        }
        // The root gives the peak of a sine. At 1000 Hz a block has about 10 changes: 10 * 200 / 2
        // / 500 is band 2, from 1000 Hz on.
        if (std::sqrt(2 * power / block) > loud) is_heard.at(changes * (rate / block) / 2 / width) = true;
    }
    return static_cast<double>(std::ranges::find(is_heard, false) - is_heard.begin()) * width;
}

}  // namespace zan::test
