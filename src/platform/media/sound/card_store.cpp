/*
 * Evens out two clocks that never run quite alike: one side puts sound in, the other takes it out.
 * The store grows its reserve when it runs dry and lets it shrink in calm times. Once for each
 * second of sound taken, the lowest filling decides whether to cut some out or to repeat 5 ms.
 */
#include "platform/media/sound/card_store.h"

#include <algorithm>
#include <utility>

namespace zan::media {

namespace {
// A busy machine is late more than once: what it needed is kept for a while.
constexpr uint32_t seconds_to_forget = 10;
}  // namespace

void CardStore::put(std::span<const int16_t> samples) {
    const std::lock_guard lock(mutex_);
    samples_.insert(samples_.end(), samples.begin(), samples.end());
    // One side stood still.
    if (samples_.size() > rate_ / 10 + samples.size()) shorten(samples_.size() - samples.size() - 2 * reserve_);
    if (is_short_ && samples_.size() >= 2 * a_step_) lengthen();
}

void CardStore::take(std::span<int16_t> out) {
    const std::lock_guard lock(mutex_);
    // Once dry, it waits for twice the reserve. At 48000 Hz a step is 240 samples and the first
    // reserve 480, so taking 960 needs 1920 at the start. Running dry later raises the reserve to
    // 720, and 2400 are needed.
    if (samples_.size() < out.size() + (is_dry_ ? 2 * reserve_ : 0)) {
        if (!std::exchange(is_dry_, true)) {
            reserve_ = std::min(reserve_ + a_step_, 6 * a_step_);
            calm_seconds_ = 0;
        }
        std::ranges::fill(out, int16_t{0});
        return;
    }
    const auto end = samples_.begin() + static_cast<ptrdiff_t>(out.size());
    std::copy(samples_.begin(), end, out.begin());
    samples_.erase(samples_.begin(), end);
    if (std::exchange(is_dry_, false)) taken_ = 0;
    lowest_ = taken_ == 0 ? samples_.size() : std::min(lowest_, samples_.size());
    taken_ += out.size();
    if (taken_ >= rate_) once_a_second();
}

void CardStore::once_a_second() {
    taken_ = 0;
    // Even the lowest filling was more than needed, so the surplus was pure delay.
    if (lowest_ > reserve_ + a_step_) shorten(lowest_ - reserve_);
    // One clock is slower: it would run dry soon.
    is_short_ = lowest_ < a_step_ / 2;
    if (++calm_seconds_ % seconds_to_forget == 0) reserve_ = std::max(reserve_ - a_step_, least_reserve_);
}

// Behind the cut there must be as much sound left as is blended, up to one step.
void CardStore::shorten(size_t count) {
    const std::span all(samples_);
    flow_over(all.first(std::min(a_step_, count)), all.subspan(count));
    samples_.erase(samples_.begin(), samples_.begin() + static_cast<ptrdiff_t>(count));
}

// The first sound is heard twice.
void CardStore::lengthen() {
    // Needs two steps in the store, which `put` makes sure of.
    is_short_ = false;
    std::vector<int16_t> again(samples_.begin(), samples_.begin() + static_cast<ptrdiff_t>(a_step_));
    flow_over(std::span(samples_).subspan(a_step_, a_step_), again);
    samples_.insert(samples_.begin() + static_cast<ptrdiff_t>(a_step_), again.begin(), again.end());
}

}  // namespace zan::media
