/*
 * Bridges gaps in speech by repeating the last pitch period of what was heard, ever more quietly.
 * fill looks for the period when a gap begins and appends made-up samples; heard blends the
 * returning sound with that repetition, ends the gap by setting period_ to 0 and keeps the newest
 * samples for the next search. Both have to be called in the order in which the sound is played.
 */
#include "platform/media/sound/concealer.h"

#include <algorithm>
#include <cstdlib>
#include <limits>

namespace zan::media {

// Voices lie between 66 and 400 Hz; after 60 ms a repeated period sounds like a machine.
Concealer::Concealer(uint32_t sample_rate)
    : shortest_(sample_rate / 400),
      longest_(sample_rate / 66),
      fading_(sample_rate * 60 / 1000),
      blending_(sample_rate / 250),
      past_(2 * longest_) {}

void Concealer::heard(std::span<int16_t> samples) {
    if (period_) {
        // With 64 samples to blend, the first is wholly made up and the last is 63 parts real to
        // one part made up.
        const size_t count = std::min(blending_, samples.size());
        for (size_t i = 0; i < count; ++i) {
            const auto old = static_cast<int32_t>(count - i), fresh = static_cast<int32_t>(i);
            samples[i] = static_cast<int16_t>((next() * old + samples[i] * fresh) / static_cast<int32_t>(count));
        }
        period_ = 0;
    }
    const size_t kept = std::min(samples.size(), past_.size());
    std::copy(past_.begin() + static_cast<ptrdiff_t>(kept), past_.end(), past_.begin());
    std::copy(samples.end() - static_cast<ptrdiff_t>(kept), samples.end(), past_.end() - static_cast<ptrdiff_t>(kept));
}

void Concealer::fill(size_t samples, std::vector<int16_t>& out) {
    if (!period_) find_period();
    for (size_t i = 0; i < samples; ++i) out.push_back(next());
}

// The distance at which the newest sound is most like what was before it.
void Concealer::find_period() {
    made_up_ = 0;
    int64_t least = std::numeric_limits<int64_t>::max();
    // past_ is twice longest_, so i - period can't fall below 0: at 16000 Hz it holds 484 samples
    // for periods of 40 to 242.
    const size_t end = past_.size(), window = longest_;
    for (size_t period = shortest_; period <= longest_; ++period) {
        int64_t difference = 0;
        for (size_t i = end - window; i < end; i += 2) difference += std::abs(past_[i] - past_[i - period]);
        if (difference < least) {
            least = difference;
            period_ = period;
        }
    }
}

int16_t Concealer::next() {
    if (made_up_ >= fading_) return 0;
    // Whoever calls this has a period.
    const int32_t sample =
        past_[past_.size() - period_ + made_up_ % period_];  // NOLINT(clang-analyzer-core.DivideZero)
    const auto left = static_cast<int32_t>(fading_ - made_up_++);
    return static_cast<int16_t>(sample * left / static_cast<int32_t>(fading_));
}

}  // namespace zan::media
