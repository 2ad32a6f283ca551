/*
 * Turns the running totals of a stream into rates and loss, by keeping earlier copies of the
 * counters and subtracting them. measure() moves these copies on and, under the mutex, renews what
 * sent(), received() and sent_rate() read. Those add the rates to the counters their caller
 * brings. take_loss() has a starting point of its own, so it doesn't disturb the other figures.
 */
#include "platform/media/picture/picture_meter.h"

#include <algorithm>
#include <cmath>

#include "common/text.h"

namespace zan::media {

using namespace std::chrono_literals;

namespace {

uint32_t rounded(double value) { return static_cast<uint32_t>(std::lround(value)); }

// Of what was sent meanwhile. The far end doesn't count what it lost and then got after all.
double lost_there(const StreamCounters& before, const StreamCounters& now) {
    const uint32_t again = now.repeated_packets - before.repeated_packets;
    // The far end's total may shrink; the difference is then 0 instead of a huge unsigned number.
    const uint32_t never = now.far_lost_packets - std::min(now.far_lost_packets, before.far_lost_packets);
    const uint32_t all = now.sent_packets - before.sent_packets;
    // With 200 sent, 6 repeated and 2 never arrived this is 3 percent. Repeats may belong to
    // packets sent earlier, hence the limit of 100.
    return all ? std::min(100.0 * std::max(again, never) / all, 100.0) : 0;
}

double lost_here(const StreamCounters& before, const StreamCounters& now) {
    const uint32_t expected = now.expected_packets - before.expected_packets;
    const uint32_t lost = now.lost_packets - std::min(now.lost_packets, before.lost_packets);
    // 3 lost of 50 expected make 6 percent; without expected packets it is 0.
    return expected ? 100.0 * std::min(lost, expected) / expected : 0;
}

VideoRealTime shown(StreamFigures line, double loss, double jitter, double trip, uint32_t frame_rate,
                    PictureSize size) {
    line.loss = line.net_loss = rounded(loss);
    line.jitter = rounded(jitter);
    // One way is taken as half of the round trip: 90 ms give 45.
    line.delay = rounded(trip / 2);
    VideoRealTime figures{
        .figures = line, .frame_rate = frame_rate, .frame_size = {}, .width = size.width, .height = size.height};
    copy_text(figures.frame_size.data(), figures.frame_size.size(),
              std::to_string(size.width) + "x" + std::to_string(size.height));
    return figures;
}

}  // namespace

void PictureMeter::Figures::count(uint64_t bytes_now, uint32_t pictures_now, double seconds) {
    // 125 bytes are one kbit: 250000 bytes in one second make 2000 kbit/s. The exchange leaves the
    // new total as the start of the next span.
    bit_rate = static_cast<uint32_t>(static_cast<double>(bytes_now - std::exchange(bytes, bytes_now)) / 125 / seconds);
    frame_rate = rounded((pictures_now - std::exchange(pictures, pictures_now)) / seconds);
}

void PictureMeter::measure(const StreamCounters& now, uint32_t sent, uint32_t seen) {
    const auto time = picture_clock();
    // The time that really passed, so that a late call doesn't raise the rates.
    const double seconds = std::chrono::duration<double>(time - std::exchange(measured_at_, time)).count();
    const StreamCounters second_before = std::exchange(second_ago_, now);
    loss_here_ = lost_here(second_before, now);
    // Some far ends report many times a second, in which few packets prove nothing.
    constexpr auto time_that_proves = 2s;
    if (now.reports_about_us != heard_.reports_about_us && time - heard_at_ >= time_that_proves) {
        heard_at_ = time;
        // heard_ moves on only here, so reports that come too early add up until the next
        // comparison.
        loss_there_ = lost_there(std::exchange(heard_, now), now);
    }
    const std::lock_guard lock(mutex_);
    constexpr uint32_t seconds_of_loss = 3;
    // Only seconds in which packets were expected count, so a pause doesn't wipe out the loss.
    // Every third one the two copies move up: received() looks back over three to six such
    // seconds, not over one jumpy second.
    if (now.expected_packets != second_before.expected_packets && ++seconds_ % seconds_of_loss == 0)
        loss_from_ = std::exchange(loss_next_, now);
    sent_.count(now.sent_bytes, sent, seconds);
    received_.count(now.received_bytes, seen, seconds);
}

LineLoss PictureMeter::take_loss(const StreamCounters& now) {
    const StreamCounters before = std::exchange(taken_, now);
    LineLoss loss;
    // Left empty when nothing was expected, which differs from a loss of 0.
    if (now.expected_packets != before.expected_packets) loss.here = lost_here(before, now);
    if (now.reports_about_us != before.reports_about_us) loss.there = lost_there(before, now);
    return loss;
}

uint32_t PictureMeter::sent_rate() const {
    const std::lock_guard lock(mutex_);
    return sent_.bit_rate;
}

VideoRealTime PictureMeter::sent(const StreamCounters& now, PictureSize size) const {
    const std::lock_guard lock(mutex_);
    return shown({.packets = now.sent_packets, .bit_rate = sent_.bit_rate, .lost_packets = now.far_lost_packets},
                 now.far_loss, now.far_jitter_ms, now.round_trip_ms, sent_.frame_rate, size);
}

VideoRealTime PictureMeter::received(const StreamCounters& now, PictureSize size) const {
    const std::lock_guard lock(mutex_);
    return shown({.packets = now.received_packets, .bit_rate = received_.bit_rate, .lost_packets = now.lost_packets},
                 lost_here(loss_from_, now), now.jitter_ms, now.round_trip_ms, received_.frame_rate, size);
}

}  // namespace zan::media
