/*
 * Finds the delay of an echo by comparing loudness instead of samples. Each frame adds two steps
 * of 10 ms to both rings; find then tries each shift up to 500 ms over the last 1.5 seconds and
 * takes the likeliest. heard must come before played, which moves steps_ on for both.
 */
#include "platform/media/sound/echo_delay.h"

#include <cmath>
#include <cstdlib>

namespace zan::media {

void EchoDelay::note(Loudness& loudness, const Frame& frame) const {
    const size_t half = frame.size() / 2;
    for (size_t part = 0; part < 2; ++part) {
        float sum = 0;
        for (size_t i = 0; i < half; ++i) sum += static_cast<float>(std::abs(frame[part * half + i]));
        loudness[(steps_ + part) % kept] = sum / static_cast<float>(half);
    }
}

// 1: what was heard rises and falls exactly as what was played so many steps before.
double EchoDelay::likeness(size_t delay) const {
    double xs = 0, ys = 0, xx = 0, yy = 0, xy = 0;
    for (size_t step = steps_ - compared; step < steps_; ++step) {
        // Early on, step - delay wraps below 0, but 256 divides the range of size_t, so it lands
        // on slots that are still zero.
        const double x = played_[(step - delay) % kept], y = heard_[step % kept];
        xs += x, ys += y, xx += x * x, yy += y * y, xy += x * y;
    }
    constexpr double count = compared, quietest = 20;
    const double x_changes = xx - xs * xs / count, y_changes = yy - ys * ys / count;
    // Silence or even loudness proves nothing, and would divide by zero.
    if (x_changes < count * quietest * quietest || y_changes < count) return 0;
    return (xy - xs * ys / count) / std::sqrt(x_changes * y_changes);
}

std::optional<std::chrono::milliseconds> EchoDelay::find() const {
    constexpr double sure = 0.9;
    if (steps_ < compared) return std::nullopt;
    size_t best = 0;
    double best_likeness = sure;
    for (size_t delay = 0; delay <= latest; ++delay)
        if (const double one = likeness(delay); one > best_likeness) best = delay, best_likeness = one;
    return best_likeness > sure ? std::optional(best * step) : std::nullopt;
}

}  // namespace zan::media
