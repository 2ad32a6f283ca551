#include "platform/media/picture/guessed_room.h"

#include <utility>

namespace zan::media {

using namespace any_line;
using namespace std::chrono_literals;

void GuessedRoom::pass(Time now, uint64_t sent) {
    constexpr Time step = 250ms, calm = 1s;
    constexpr double leap = 1.75, climb = 1.06;
    if (now - stepped_at_ < step) return;
    const std::chrono::duration<double> time = now - std::exchange(stepped_at_, now);
    const double kbits = static_cast<double>(sent - std::exchange(sent_, sent)) / 125 / time.count();
    if (std::exchange(step_rate_, rate_) < rate_) grown_at_ = now;
    if (kbits < rate_ / 2) return;
    if (next_ == Step::leap) rate_ *= leap;
    if (next_ == Step::climb && now - wished_at_ > calm && rate_ < full_at_ * surely_free) rate_ *= climb;
}

void GuessedRoom::hear_wish(Time now) {
    constexpr Time soon = 1200ms, time_to_fill = 2s;
    constexpr double overshot = 0.65;
    // Recorders ask by the clock, and conferences as people join: that says nothing of the line.
    if (++wishes_ <= 2 * asks_anyway_) return;
    const bool is_again = now - std::exchange(wished_at_, now) < soon;
    const bool has_leapt = next_ == Step::leap, is_too_much = has_leapt && now - grown_at_ < time_to_fill;
    // Hardly a line is full with so little.
    if (!has_heard_ && rate_ < (has_leapt ? 3 : 1.2) * usual) seems_to_lose_ = true;
    // A single packet gets lost anywhere, but the whole picture, too?
    if (is_too_much || is_again) {
        if (has_leapt) doubted_ = is_too_much ? rate_ / 2 : rate_;
        heed_wish(has_leapt ? usual : std::max(rate_ / 2, usual));
        next_ = has_heard_ ? Step::climb : Step::stay;
    } else if (next_ == Step::climb && rate_ > usual) {
        heed_wish(std::max(rate_ * overshot, usual));
        next_ = Step::stay;
    } else {
        loses_with_less_ = true;
    }
}

void GuessedRoom::heed_wish(double kbits) {
    if (!before_wishes_) before_wishes_ = {rate_, full_at_, next_};
    take_less(kbits);
}

void GuessedRoom::take_less(double kbits) {
    if (rate_ <= kbits) return;
    full_at_ = std::min(full_at_, rate_);
    rate_ = kbits;
    took_less_ = true;
}

void GuessedRoom::hear(const Report& report) {
    constexpr double much = 10, several = 2, hardly_any = 0.3;  // percent
    const Report before = std::exchange(last_, report);
    const bool seemed_to_lose = std::exchange(seems_to_lose_, false);
    const int wishes = std::exchange(wishes_, 0);
    // A gap takes much, but all at once.
    const bool was_gap = wishes == 1 && report.loss > several && !seemed_to_lose;
    const auto before_wishes = std::exchange(before_wishes_, std::nullopt);
    has_heard_ = true;
    const bool took_less = std::exchange(took_less_, false), loses_with_less = std::exchange(loses_with_less_, false);
    const double doubted = std::exchange(doubted_, 0), carried = report.sent * (1 - report.loss / 100);
    most_carried_ = std::max(most_carried_, carried);
    const bool waits = report.trip && is_full(*report.trip);
    if (waits || report.loss > 0) asks_anyway_ = 0;
    if (waits) {
        // Something was lost, and only just now: the line has become narrower, and carries less than it did until then.
        take_less(loses_with_less ? usual : std::max(carried * part_to_empty, least));
        full_at_ = carried;
        was_full_ = true;
        next_ = Step::stay;
        return;
    }
    if (before_wishes && report.loss <= 0) {
        // It wasn't for a full line that he asked.
        rate_ = std::max(rate_, before_wishes->rate);
        full_at_ = before_wishes->full_at;
        next_ = before_wishes->next;
        asks_anyway_ = std::max(asks_anyway_, wishes);
        return;
    }
    // Loss that stays when less is sent isn't a full line.
    if (report.sent < before.sent * 0.8 && report.loss < before.loss * 1.4) usual_loss_ = report.loss;
    if (report.loss > much + usual_loss_) {
        if (!took_less) {
            take_less(std::max(carried * part_to_empty, least));
            next_ = Step::stay;
        }
        return;
    }
    // A line that was too full has lost more.
    const bool was_right = doubted > 0, has_room = report.trip && !took_less;
    const bool is_lossy = loses_packets_ || (!was_gap && (loses_with_less || was_right || has_room));
    loses_packets_ = report.loss > hardly_any && is_lossy;
    if (loses_packets_ && !was_full_) full_at_ = endless;
    if (was_right) {
        rate_ = std::max(rate_, doubted);
        next_ = std::exchange(may_leap_again_, false) ? Step::leap : Step::stay;
        return;
    }
    grow(carried);
}

uint32_t GuessedRoom::copies() const {
    constexpr double many = 3;  // percent
    if (!loses_packets_) return seems_to_lose_;
    return last_.loss < many ? 1 : 2;
}

// What waits on a full line takes longer. Where it does so with less, too, the way is a long one.
bool GuessedRoom::is_full(double trip) {
    constexpr double long_wait = 30, little = 20;  // ms
    if (full_trip_ && trip > *full_trip_ - little) {
        empty_trip_ = trip;
        full_at_ = endless;
        was_full_ = false;
    }
    empty_trip_ = std::min(empty_trip_, trip);
    const bool waits = trip > empty_trip_ + long_wait;
    full_trip_ = waits ? std::optional(trip) : std::nullopt;
    return waits;
}

void GuessedRoom::grow(double carried) {
    constexpr double boldly = 1.5, surely_more = 1.15;
    // What has been much wider may soon be so again.
    const double carefully = most_carried_ > 2 * full_at_ ? 1.08 : 1.05;
    // More gets through now than once filled the line: others have left it, or it has become wider.
    if (carried > full_at_ * surely_more) full_at_ = endless;
    if (rate_ >= full_at_ * surely_free)
        rate_ *= carefully;
    else if (loses_packets_)
        rate_ = std::min(rate_ * boldly, full_at_ * surely_free);
    else if (next_ == Step::stay)
        next_ = Step::climb;
}

}  // namespace zan::media
