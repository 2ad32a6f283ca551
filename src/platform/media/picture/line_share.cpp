/*
 * Combines what is heard of the line into one amount for pictures. The methods that hear and pass
 * feed the estimators and set has_changed_; take() then fixes a new amount in taken_, and later
 * news is compared with that. Room comes from room_ while the far end reports often, else from
 * guessed_, and pass() chooses between them. It must therefore run regularly, even when no report
 * arrives.
 */
#include "platform/media/picture/line_share.h"

#include <algorithm>
#include <utility>

namespace zan::media {

using namespace std::chrono_literals;

LineShare::Amount LineShare::take(const VideoParams& agreed, const CorrectionRules& corrections) {
    correction_rules_ = corrections;
    gets_packets_again_ = agreed.rtcp_nack;
    if (adaptation_.agree(agreed.max_data_rate, agreed.min_data_rate, agreed.remote_address)) {
        room_ = {};
        guessed_ = {};
        voice_ = {};
        began_at_ = often_until_ = 0ms;
        loss_there_ = 0;
        far_end_has_all_ = false;
    }
    taken_ = {.kbits = adaptation_.rate(),
              .room = adaptation_.rate(room()),
              .largest_packet = voice_.largest_packet(),
              .corrections = correction_.amounts(corrections),
              .copies = copies(),
              .far_end_has_all = far_end_has_all()};
    return taken_;
}

void LineShare::pass(std::chrono::milliseconds now, const StreamCounters& counters) {
    constexpr std::chrono::milliseconds time_for_first = 500ms;
    if (began_at_ == 0ms && counters.sent_bytes) began_at_ = reported_at_ = now;
    if (counters.reports_about_us != reported_.reports_about_us) hear_report(now, counters);
    constexpr std::chrono::milliseconds silence = 15s;
    // This can only take the claim back; hear_report() has to make it anew. Since reported_at_
    // starts with the first bytes sent, silence is measured from there at first.
    far_end_has_all_ &= now - reported_at_ < silence;
    reports_rarely_ = began_at_ > 0ms && now >= std::max(began_at_ + time_for_first, often_until_);
    if (reports_rarely_)
        guessed_.pass(now, counters.sent_bytes);
    else if (often_until_ > 0ms)
        guessed_ = GuessedRoom(room_.rate());
    follow_room();
}

// What we send beside the voice must not hold it up.
void LineShare::hear_report(std::chrono::milliseconds now, const StreamCounters& counters) {
    constexpr std::chrono::milliseconds quick = 500ms, outage = 10s;
    constexpr int many = 3;
    const std::chrono::duration<double> time = now - std::exchange(reported_at_, now);
    const StreamCounters before = std::exchange(reported_, counters);
    quick_reports_ = time < quick ? quick_reports_ + 1 : 0;
    // Who has reported often does so again after an outage.
    if (quick_reports_ >= many) often_until_ = now + outage;

    if (!reports_rarely_)
        room_.hear(LineRoom::Arrival{now, counters.far_received_packets, counters.far_lost_packets,
                                     counters.sent_packets + counters.repeated_packets,
                                     counters.sent_bytes + counters.repeated_bytes});
    const bool is_answer = counters.answered_report != before.answered_report;
    if (is_answer)
        room_.hear({counters.answered_report, counters.round_trip_ms, counters.way_there_ms,
                    counters.bytes_before_answered, counters.far_lost_packets});
    // Some report with each wish, too: what got lost by then counts with the next.
    if (reports_rarely_ && time < quick) return;
    // Moves on in both modes, so that after a change to guessing the losses counted aren't those
    // of the whole stream.
    const StreamCounters heeded = std::exchange(heeded_, counters);
    if (!reports_rarely_) return;
    far_end_has_all_ = counters.far_lost_packets == heeded.far_lost_packets && !counters.far_counts_copies;
    const double sent = counters.sent_packets - heeded.sent_packets;
    // The counts are unsigned: without the minimum, a total that goes down would look like
    // billions of lost packets.
    const double lost = counters.far_lost_packets - std::min(counters.far_lost_packets, heeded.far_lost_packets);
    const double loss = 100 * std::min(lost / std::max(sent, 1.0), 1.0);
    const bool is_known = !taken_.copies || counters.far_counts_copies;
    // With copies under way and far_counts_copies unset, the figure can only rise: 3 after 8 stays
    // 8.
    loss_there_ = is_known ? loss : std::max(loss, loss_there_);
    guessed_.hear({.trip = is_answer ? std::optional(counters.round_trip_ms) : std::nullopt,
                   .loss = loss_there_,
                   .sent = static_cast<double>(counters.sent_bytes - before.sent_bytes) / 125 / time.count()});
}

void LineShare::hear_voice(std::chrono::milliseconds now, const StreamCounters& voice, const StreamCounters& counters) {
    voice_.pass(now, voice, counters, taken_.room);
    follow_room();
}

void LineShare::hear_wish(std::chrono::milliseconds now) {
    if (reports_rarely_) guessed_.hear_wish(now);
    follow_room();
}

void LineShare::hear_loss(double loss, const StreamCounters& counters) {
    has_changed_ |= adaptation_.hear(loss);
    room_.hear_loss(loss);
    // 0 says that lost packets don't come again, so that the correction isn't lessened for a short
    // round trip.
    correction_.hear(loss, gets_packets_again_ ? counters.round_trip_ms : 0);
    has_changed_ |= correction_.amounts(correction_rules_) != taken_.corrections;
}

void LineShare::hear_estimate(uint32_t kbits) { has_changed_ |= adaptation_.obey(kbits); }

// Small changes aren't worth a new rate.
void LineShare::follow_room() {
    const uint32_t most = std::min(adaptation_.rate(), voice_.rate());
    room_.limit(most);
    guessed_.limit(most);
    const uint32_t before = taken_.room, now = adaptation_.rate(room());
    // Getting back to the full rate counts however small the step; else, from 640, it takes a
    // change of more than 20.
    const bool is_all = now > before && now == adaptation_.rate();
    has_changed_ |= is_all || std::max(now, before) - std::min(now, before) > before / 32;
    has_changed_ |= copies() != taken_.copies || far_end_has_all() != taken_.far_end_has_all;
}

}  // namespace zan::media
