#include "platform/media/picture/line_share.h"

#include <algorithm>
#include <utility>

namespace zan::media {

using namespace std::chrono_literals;

LineShare::Amount LineShare::take(const VideoParams& agreed, const CorrectionRules& corrections) {
    correction_rules_ = corrections;
    gets_packets_again_ = agreed.rtcp_nack;
    if (adaptation_.agree(agreed.max_data_rate, agreed.min_data_rate, agreed.remote_address)) room_ = {};
    followed_rate_ = adaptation_.rate(room_.rate());
    return {adaptation_.rate(), followed_rate_, correction_.amounts(corrections)};
}

// What we send beside the voice must not hold it up.
void LineShare::hear_report(const StreamCounters& counters) {
    if (std::exchange(answered_report_, counters.answered_report) == counters.answered_report) return;
    room_.hear({counters.answered_report, counters.round_trip_ms, counters.way_there_ms, counters.bytes_before_answered,
                counters.far_lost_packets, counters.picture_trip_ms});
    follow_room();
}

void LineShare::hear_loss(double loss, const StreamCounters& counters) {
    has_changed_ |= adaptation_.hear(loss);
    room_.hear_loss(loss);
    const auto before = correction_.amounts(correction_rules_);
    correction_.hear(loss, gets_packets_again_ ? counters.round_trip_ms : 0);
    has_changed_ |= correction_.amounts(correction_rules_) != before;
}

void LineShare::hear_estimate(uint32_t kbits) { has_changed_ |= adaptation_.obey(kbits); }

// After a single loss, too, the far end asks until the whole picture is there.
void LineShare::hear_wish(std::chrono::milliseconds now) {
    constexpr std::chrono::milliseconds soon = 800ms, time_of_picture = 2s;
    if (now - std::exchange(heard_wish_at_, now) > soon) asked_since_ = now;
    if (now - asked_since_ < time_of_picture) return;
    room_.hear_broken_pictures();
    follow_room();
}

void LineShare::pass_second(uint32_t sent) {
    has_changed_ |= adaptation_.forget();
    room_.pass_second(sent);
    follow_room();
}

// Small changes aren't worth a new rate.
void LineShare::follow_room() {
    room_.limit(adaptation_.rate());
    const uint32_t before = followed_rate_, now = adaptation_.rate(room_.rate());
    const bool is_all = now > before && now == adaptation_.rate();
    has_changed_ |= is_all || std::max(now, before) - std::min(now, before) > before / 32;
}

}  // namespace zan::media
