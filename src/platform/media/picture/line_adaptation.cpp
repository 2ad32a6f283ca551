/*
 * Turns lost packets and the far end's estimates into a bit rate, and a bit rate into picture size
 * and frame rate. LineAdaptation keeps two limits, one moved by hear(), one by obey() and
 * forget(); rate() yields the smaller, but not less than the least. agree() comes first, since it
 * sets the bounds for the others. at_rate() keeps no state and starts from the agreed video.
 */
#include "platform/media/picture/line_adaptation.h"

#include <algorithm>
#include <span>
#include <utility>

namespace zan::media {

namespace {

constexpr uint32_t least_useful = 64;  // kbit/s

uint32_t part_of(uint32_t whole, double part) { return static_cast<uint32_t>(whole * part); }

// More is only tried: the line may still be full.
uint32_t a_little_more_than(uint32_t kbits) { return part_of(kbits, 1.08) + 1; }

// A smaller picture is better than one whose bits are spread thinner than half of what was agreed on.
void step_down(VideoParams& video, uint32_t kbits, uint32_t agreed) {
    const double pixels = double{1} * video.frame_width * video.frame_height;
    const auto steps = std::span(video.resolution_adj).first(std::min<size_t>(video.adj_number, 4));
    for (const ResolutionStep& step : steps) {
        const double share = step.frame_width * step.frame_height / pixels;
        // Of 1000 kbit/s agreed on, a step with a quarter of the pixels needs 125 unless it names
        // its own minimum. The first step that is paid for wins, and the last is taken in any
        // case, so large ones must come first.
        const uint32_t needed = step.min_bit_rate ? step.min_bit_rate : part_of(agreed, share / 2);
        if (kbits < needed && &step != &steps.back()) continue;
        video.frame_width = step.frame_width;
        video.frame_height = step.frame_height;
        return;
    }
}

void slow_down(VideoParams& video, uint32_t kbits, uint32_t agreed) {
    // At 250 of 1000 kbit/s the share is 0.5, and 30 frames become 15, or min_frame_rate if that
    // is more.
    const double share = 2.0 * kbits / std::max(agreed, 1U);
    if (share >= 1) return;
    const uint32_t least = std::clamp(video.min_frame_rate, 1U, std::max(video.frame_rate, 1U));
    video.frame_rate = std::max(least, part_of(video.frame_rate, share));
}

}  // namespace

bool LineAdaptation::agree(uint32_t kbits, uint32_t least, const MediaAddress& far_end) {
    const bool is_another = far_end != far_end_;
    if (is_another) *this = {};
    far_end_ = far_end;
    least_ = std::clamp(least, std::min(least_useful, kbits), kbits);
    if (kbits != agreed_) agreed_ = rate_ = kbits;
    return is_another;
}

// Estimates come every second: small changes aren't worth a new rate.
bool LineAdaptation::obey(uint32_t kbits) {
    seconds_since_estimate_ = 0;
    const uint32_t before = rate();
    const uint32_t last = std::exchange(carried_, kbits);
    if (std::max(rate(), before) - std::min(rate(), before) > before / 16) return true;
    // Going back to the old estimate lets slow changes add up until they exceed a sixteenth: from
    // 1600, 1510 is dropped, but 1490 counts.
    carried_ = last;
    return false;
}

bool LineAdaptation::forget() {
    constexpr uint32_t seconds_to_hold = 10;
    if (carried_ >= agreed_ || ++seconds_since_estimate_ <= seconds_to_hold) return false;
    const uint32_t before = rate();
    // After ten calls without an estimate, each further one adds 8 percent and 1: 500, 541, 585.
    carried_ = a_little_more_than(std::max(carried_, least_));
    return rate() != before;
}

uint32_t LineAdaptation::rate(uint32_t room) const {
    return std::clamp(std::min(carried_, room), least_, std::max(least_, rate_));
}

// A few lost packets are no sign of a full line: they are sent again.
bool LineAdaptation::hear(double loss) {
    constexpr double little = 2, much = 10;
    const uint32_t before = rate_;
    // 20 percent lost takes a tenth off; 2 to 10 percent leaves the rate as it is.
    if (loss > much) rate_ = part_of(rate_, 1 - std::min(loss, 100.0) / 200);
    if (loss < little) rate_ = a_little_more_than(rate_);
    rate_ = std::clamp(rate_, least_, std::max(least_, agreed_));
    return rate_ != before;
}

VideoParams at_rate(VideoParams video, uint32_t kbits, Adapts adapts) {
    const uint32_t agreed = video.max_data_rate;
    if (!adapts.rate || kbits >= agreed) return video;
    video.max_data_rate = kbits;
    if (adapts.size) step_down(video, kbits, agreed);
    if (adapts.frame_rate) slow_down(video, kbits, agreed);
    return video;
}

}  // namespace zan::media
