#include "platform/media/picture/line_room.h"

#include <utility>

namespace zan::media {

using namespace any_line;
using namespace std::chrono_literals;

namespace {

constexpr double long_wait = 30, little_wait = 15;  // ms
constexpr std::chrono::nanoseconds moment = 200ms;

double seconds(std::chrono::nanoseconds time) { return std::chrono::duration<double>(time).count(); }

}  // namespace

void LineRoom::hear(const Trip& trip) {
    constexpr std::chrono::nanoseconds too_long_ago = 20s;
    const auto since = heard_.empty() ? 0ns : trip.left - heard_.back().trip.left;
    // The clock may have been set.
    if (since <= 0ns || since > too_long_ago) heard_.clear();
    if (since < 0ns) full_since_ = grown_at_ = trip.left;
    const double wait = wait_of(trip, heard_.empty() ? 0 : seconds(since));
    // A single one that comes late says nothing: radio does that.
    const bool is_alone = heard_.empty() || (since < moment && heard_.back().wait < long_wait);
    heard_.push_back({trip, wait});
    while (heard_.size() > 2 && heard_[1].trip.left + moment <= trip.left) heard_.pop_front();
    const auto& [first, first_wait] = heard_.front();
    const double time = seconds(trip.left - first.left);
    const bool loses_little = trip.lost_packets <= first.lost_packets + std::max(time, 1.0);
    if (heard_.size() < 2) return;

    const double kbits = static_cast<double>(trip.bytes_before - first.bytes_before) / 125;
    const bool is_used = kbits / time > rate_ * 0.5;
    if (wait > long_wait && !is_alone) {
        // What left in that time took longer to get through, by what the last had to wait more than the first.
        const double carried = kbits / std::max(time + (wait - first_wait) / 1000, time / 4);
        if (is_used) full_at_ = carried, full_since_ = trip.left;
        // With less what waits gets through, too. A rate that wasn't used says little of the line.
        rate_ = std::min(rate_, std::max((is_used ? carried : rate_) * part_to_empty, least));
    } else if (wait > little_wait) {
        // The last step may have been one too many.
        rate_ = std::min(rate_, proven_);
    } else if (is_used && loses_little) {
        grow(trip, seconds(since));
    }
}

// What the far end sends may wait as well, and some clocks go wrong: neither fills the way there.
double LineRoom::wait_of(const Trip& trip, double passed) {
    // Ways change; the more surely so when less doesn't help.
    const double lengthening = (rate_ > least ? 3 : 30) * passed;
    const double wait = there_and_back_.wait(trip.ms, lengthening);
    return trip.there_ms ? std::min(wait, there_.wait(*trip.there_ms, lengthening)) : wait;
}

double LineRoom::Way::wait(double ms, double lengthening) {
    shortest = std::min(shortest + lengthening, ms);
    return ms - shortest;
}

// Quickly as long as there is surely room, each step when the one before has proved itself; then more and more boldly.
void LineRoom::grow(const Trip& trip, double passed) {
    constexpr double step = 1.25, boldness = 0.012, small_step = 0.03;
    if (rate_ >= full_at_ * surely_free) {
        rate_ *= 1 + std::min(boldness * seconds(trip.left - full_since_) * passed, small_step);
        full_at_ = std::max(full_at_, rate_);
        proven_ = rate_;
    } else if (trip.left >= grown_at_) {
        proven_ = rate_;
        rate_ = std::min(rate_ * step, full_at_ * surely_free);
        grown_at_ = trip.left + std::chrono::duration_cast<std::chrono::nanoseconds>(
                                    std::chrono::duration<double, std::milli>(trip.ms));
    }
}

// What arrives of much too much is what the line carries. The voice needs more of it than has got through.
void LineRoom::hear(const Arrival& arrival) {
    constexpr double part_beside_voice = 0.6;
    constexpr uint32_t few = 4;
    const bool waits = !heard_.empty() && heard_.back().wait > long_wait;
    if (!waits) hear_steady_loss(arrival);
    // A gap takes all at once. A line that has become narrow lets packets wait before, and goes on losing some.
    const bool is_gap = !waits && arrivals_.size() > 1 &&
                        arrivals_.back().lost_packets <= arrivals_.front().lost_packets + few &&
                        arrival.lost_packets > arrivals_.back().lost_packets + few;
    if (is_gap || (!arrivals_.empty() && arrival.heard < arrivals_.back().heard)) arrivals_.clear();
    arrivals_.push_back(arrival);
    while (arrivals_.size() > 2 && arrivals_[1].heard + moment <= arrival.heard) arrivals_.pop_front();
    const Arrival& first = arrivals_.front();
    if (heard_.empty() || arrival.heard < first.heard + moment) return;
    const double arrived = arrival.packets - first.packets, left = arrival.left_packets - first.left_packets;
    const double lost = arrival.lost_packets - std::min(arrival.lost_packets, first.lost_packets);
    if (lost <= few || left == 0 || lost < arrived * (waits ? 0.25 : 1)) return;
    keep_to_what_arrived(first, arrival, part_beside_voice);
    arrivals_.clear();
}

// Some lines drop at once what they can't carry, so that nothing waits. A gap takes all of a part, or spares one of
// three.
void LineRoom::hear_steady_loss(const Arrival& arrival) {
    constexpr std::chrono::nanoseconds part = 330ms;
    constexpr size_t parts = 3;
    constexpr double much = 0.25;
    if (!parts_.empty() && arrival.heard < parts_.back().heard) parts_.clear();
    if (!parts_.empty() && arrival.heard < parts_.back().heard + part) return;
    if (!parts_.empty()) {
        const double arrived = arrival.packets - parts_.back().packets;
        const double left = arrival.left_packets - parts_.back().left_packets;
        if (arrived <= 0 || arrived > left * (1 - much)) parts_.clear();
    }
    parts_.push_back(arrival);
    if (parts_.size() <= parts || heard_.empty()) return;
    keep_to_what_arrived(parts_.front(), arrival, part_to_empty);
    parts_.clear();
}

void LineRoom::keep_to_what_arrived(const Arrival& first, const Arrival& last, double part) {
    const double arrived = last.packets - first.packets, left = last.left_packets - first.left_packets;
    const double size = static_cast<double>(last.left_bytes - first.left_bytes) / 125 / left;
    full_at_ = arrived * size / seconds(last.heard - first.heard);
    full_since_ = heard_.back().trip.left;
    rate_ = std::min(rate_, std::max(full_at_ * part, least));
    is_heeded_ = true;
}

// A few lost packets are no sign of a full line, and many may have been heeded already.
void LineRoom::hear_loss(double loss) {
    constexpr double much = 10;
    if (std::exchange(is_heeded_, false) || loss <= much) return;
    full_at_ = rate_;
    if (!heard_.empty()) full_since_ = heard_.back().trip.left;
    rate_ = std::min(rate_, std::max(rate_ * (1 - loss / 200), least));
}

}  // namespace zan::media
