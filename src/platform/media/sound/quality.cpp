/*
 * Turns the running counters of a call's sound into loss, bit rates and an estimated opinion
 * score. second() compares each sample with the one before and adds the results to sums, from
 * which the means are made. The methods that end in since_asked keep their own marks, so asking
 * one doesn't disturb the others. send() and receive() look back a few seconds instead, to samples
 * that second() keeps for them.
 */
#include "platform/media/sound/quality.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace zan::media {

using namespace std::chrono_literals;

namespace {

// What the way through both ends adds to the time on the network: a packet, the jitter buffer, the beat.
constexpr double delay_inside_ms = 60;

uint32_t rounded(double value) { return static_cast<uint32_t>(std::lround(std::max(value, 0.0))); }

// Bits per millisecond are kbit/s: 16000 bytes in 2000 ms make 64. Too short a time, as with the
// very first sample, gives 0.
uint32_t bit_rate(uint64_t bytes, std::chrono::milliseconds time) {
    return time >= 100ms ? rounded(static_cast<double>(bytes) * 8 / static_cast<double>(time.count())) : 0;
}

double percent(uint32_t part, uint32_t whole) { return whole ? std::min(100.0 * part / whole, 100.0) : 0; }

using Figure = float QosFigures::*;
// What second() sums up and a mean must divide. A new summed figure belongs here too, or it stays
// a bare sum.
constexpr Figure averaged[] = {
    &QosFigures::mos,        &QosFigures::jitter_buffer_loss, &QosFigures::net_loss, &QosFigures::jitter,
    &QosFigures::delay,      &QosFigures::rtp_loss,           &QosFigures::send_mos, &QosFigures::send_loss,
    &QosFigures::send_jitter};

QosFigures means_of(QosFigures sums) {
    for (const Figure figure : averaged) sums.*figure /= static_cast<float>(std::max(sums.samples, 1u));
    return sums;
}

}  // namespace

// The delay costs more beyond 177.3 ms. A loss as high as the codec's robustness takes half of
// what its impairment leaves of 95; robustness must be above zero, or no loss would give 0/0. With
// impairment 0, no loss and 60 ms, r is 91.76 and the score about 4.38. For very small r the
// formula dips below 1, hence the last clamp.
double opinion_score(const Codec& codec, double loss_percent, double delay_ms) {
    const double delay = 0.024 * delay_ms + (delay_ms > 177.3 ? 0.11 * (delay_ms - 177.3) : 0);
    const double loss = codec.impairment + (95 - codec.impairment) * loss_percent / (loss_percent + codec.robustness);
    const double r = std::clamp(93.2 - delay - loss, 0.0, 100.0);
    return std::clamp(1 + 0.035 * r + r * (r - 60) * (100 - r) * 7e-6, 1.0, 4.5);
}

bool Quality::second(const Sample& sample, const Codec* sending, const Codec* receiving, const QualityLimits& limits) {
    const StreamCounters& now = sample.counters;
    const StreamCounters& before = last_.counters;
    const double way = now.round_trip_ms / 2;
    const uint32_t expected = now.expected_packets - before.expected_packets;
    // The count of lost packets can fall, and unsigned numbers would then wrap to a huge loss.
    const uint32_t lost = now.lost_packets > before.lost_packets ? now.lost_packets - before.lost_packets : 0;
    const double net_loss = percent(lost, expected);
    const double buffer_loss = percent(sample.late - last_.late + sample.dropped - last_.dropped, expected);
    const double loss = std::min(net_loss + buffer_loss, 100.0);

    // Set before the early return, so a second without packets isn't counted into the next one.
    last_ = sample;
    if (rate_next_.at == 0ms) rate_from_ = rate_next_ = sample;
    // Two marks take turns, so the older lies at least 2 s back once the first turn is over. With
    // samples at 1, 2, 3, 4 and 5 s, the span is 2 s at 3, 3 s at 4 and 2 s again at 5.
    if (sample.at - rate_next_.at >= 2s) rate_from_ = std::exchange(rate_next_, sample);
    if (expected == 0 || !receiving) return false;
    // Below the check on purpose: when no packets are expected, the span for loss stands still,
    // while that for bit rates moves on.
    if (sample.at - loss_next_.at >= 2s) loss_from_ = std::exchange(loss_next_, sample);

    const double mos = opinion_score(*receiving, loss, way + delay_inside_ms);
    unasked_mos_ += mos;
    ++unasked_seconds_;
    ++sums_.samples;
    ++sums_.active_time;
    sums_.mos += static_cast<float>(mos);
    sums_.jitter_buffer_loss += static_cast<float>(buffer_loss);
    sums_.net_loss += static_cast<float>(net_loss);
    sums_.rtp_loss += static_cast<float>(loss);
    sums_.jitter += static_cast<float>(now.jitter_ms);
    sums_.delay += static_cast<float>(way);
    if (sending) {
        sums_.send_mos += static_cast<float>(opinion_score(*sending, now.far_loss, way + delay_inside_ms));
        sums_.send_loss += static_cast<float>(now.far_loss);
        sums_.send_jitter += static_cast<float>(now.far_jitter_ms);
    }
    // A limit of 0 is switched off. The score is bad when below its limit, the others when above.
    const bool abnormal = (limits.mos > 0 && mos < limits.mos) || (limits.loss > 0 && loss > limits.loss) ||
                          (limits.jitter > 0 && now.jitter_ms > limits.jitter) ||
                          (limits.delay > 0 && way > limits.delay);
    if (abnormal) ++sums_.abnormal_time;
    return true;
}

// The far end gives a single figure for loss, so it fills both places where receive() tells loss
// with unplayed packets from that of the network alone.
StreamFigures Quality::send(const Sample& now) const {
    const StreamCounters& counters = now.counters;
    return {counters.sent_packets,
            bit_rate(counters.sent_bytes - rate_from_.counters.sent_bytes, now.at - rate_from_.at),
            counters.far_lost_packets,
            rounded(counters.far_loss),
            rounded(counters.far_loss),
            rounded(counters.far_jitter_ms),
            rounded(counters.round_trip_ms / 2)};
}

StreamFigures Quality::receive(const Sample& now) const {
    const StreamCounters& counters = now.counters;
    const StreamCounters& before = loss_from_.counters;
    const uint32_t expected = counters.expected_packets - before.expected_packets;
    const uint32_t lost = counters.lost_packets - std::min(counters.lost_packets, before.lost_packets);
    const uint32_t unplayed = now.late - loss_from_.late + now.dropped - loss_from_.dropped;
    return {counters.received_packets,
            bit_rate(counters.received_bytes - rate_from_.counters.received_bytes, now.at - rate_from_.at),
            counters.lost_packets,
            rounded(percent(lost + unplayed, expected)),
            rounded(percent(lost, expected)),
            rounded(counters.jitter_ms),
            rounded(counters.round_trip_ms / 2)};
}

QosFigures Quality::means() const {
    QosFigures means = means_of(sums_);
    means.bytes_received = static_cast<uint32_t>(last_.counters.received_bytes);
    means.bytes_sent = static_cast<uint32_t>(last_.counters.sent_bytes);
    return means;
}

// If the sum of scores was 28 after 7 seconds and is 40 after 10, the mean is 12 / 3 = 4. With
// nothing new it is 0.
QosFigures Quality::means_since_asked() {
    QosFigures fresh = sums_;
    fresh.samples -= asked_sums_.samples;
    for (const Figure figure : averaged) fresh.*figure -= asked_sums_.*figure;
    asked_sums_ = sums_;
    return means_of(fresh);
}

double Quality::mos_since_asked() {
    const double sum = std::exchange(unasked_mos_, 0);
    return sum / std::max(std::exchange(unasked_seconds_, 0), 1u);
}

// Counts what never came and what came but wasn't played, against the packets expected since the
// last call.
uint32_t Quality::loss_since_asked() {
    const uint32_t missing = last_.counters.lost_packets + last_.late + last_.dropped;
    const uint32_t fresh = missing > asked_missing_ ? missing - asked_missing_ : 0;
    const uint32_t loss = rounded(percent(fresh, last_.counters.expected_packets - asked_expected_));
    asked_missing_ = missing;
    asked_expected_ = last_.counters.expected_packets;
    return loss;
}

}  // namespace zan::media
