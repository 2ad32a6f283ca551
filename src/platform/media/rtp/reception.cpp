#include "platform/media/rtp/reception.h"

#include <cmath>

#include "platform/media/rtp/sent_packets.h"

namespace zan::media {

using namespace std::chrono_literals;

namespace {
constexpr int furthest_ahead = 250;
constexpr int furthest_behind_of_voice = -100, furthest_behind_of_picture = -packets_to_repeat;
// Two sources at once would only disturb each other. Pictures come in bursts, with pauses between them.
constexpr uint32_t clock_of_pictures = 90000;
constexpr ArrivalTime silence_of_voice = 50ms, silence_of_picture = 200ms;
}  // namespace

void Reception::set_clock_rate(uint32_t clock_rate) {
    if (clock_rate_ == clock_rate) return;
    clock_rate_ = clock_rate;
    has_transit_ = false;
    jitter_ = 0;
}

Reception::Verdict Reception::take(const RtpPacket& packet, ArrivalTime at, bool is_timed) {
    Verdict verdict = Verdict::taken;
    const bool is_picture = clock_rate_ == clock_of_pictures;
    const int ahead = static_cast<int16_t>(packet.sequence - highest_);
    const int furthest_behind = is_picture ? furthest_behind_of_picture : furthest_behind_of_voice;
    const bool same_source = has_source_ && packet.ssrc == ssrc_;
    if (!has_source_) {
        begin(packet);
        verdict = Verdict::restarted;
    } else if (!same_source || ahead > furthest_ahead || ahead < furthest_behind) {
        const ArrivalTime silence = is_picture ? silence_of_picture : silence_of_voice;
        const bool is_silent = same_source || has_passed(silence, last_arrival_, at);
        // One odd packet proves nothing; two in a row are a server that switched sources or began to count anew.
        if (!follows_candidate(packet) || !is_silent) return Verdict::ignored;
        const uint32_t missed = same_source ? missed_in_outage(packet, at) : 0;
        begin(packet);
        expected_before_ += missed;
        verdict = Verdict::restarted;
    } else {
        // From before the beginning: nobody expected it, so it makes up for no other.
        if (highest_ + ahead >= first_) ++received_;
        if (ahead > 0) highest_ += ahead;
    }
    candidates_ = 0;
    last_arrival_ = at;

    if (is_timed) {
        if (!has_transit_) base_ns_ = at.count();
        const uint32_t transit = transit_of(packet, at);
        if (has_transit_) {
            const double change = std::abs(static_cast<double>(static_cast<int32_t>(transit - transit_)));
            // More than ten seconds is a new time base, not jitter.
            if (change < 10.0 * clock_rate_) jitter_ += (change - jitter_) / 16;
        }
        transit_ = transit;
        has_transit_ = true;
    }
    return verdict;
}

uint32_t Reception::expected() const {
    return expected_before_ + (has_source_ ? static_cast<uint32_t>(highest_ - first_ + 1) : 0);
}

uint32_t Reception::lost() const { return expected() > received() ? expected() - received() : 0; }

bool Reception::follows_candidate(const RtpPacket& packet) {
    const bool follows = candidates_ && candidate_ssrc_ == packet.ssrc && candidate_next_ == packet.sequence;
    candidates_ = follows ? candidates_ + 1 : 1;
    candidate_ssrc_ = packet.ssrc;
    candidate_next_ = static_cast<uint16_t>(packet.sequence + 1);
    return follows;
}

// After a long silence the far end's numbers say how much was lost; unless it began to count anew, but then its clock
// jumps, too, or the numbers are higher than anybody sends in that time.
uint32_t Reception::missed_in_outage(const RtpPacket& packet, ArrivalTime at) const {
    constexpr double most_a_second = 2000;
    const auto missed = static_cast<uint16_t>(packet.sequence - highest_ - candidates_);
    const double silence = std::chrono::duration<double>(at - last_arrival_).count();
    const auto jump = static_cast<int32_t>(transit_of(packet, at) - transit_);
    const bool went_on = has_transit_ && std::abs(static_cast<double>(jump)) < clock_rate_;
    return went_on && missed < silence * most_a_second ? missed : 0;
}

uint32_t Reception::transit_of(const RtpPacket& packet, ArrivalTime at) const {
    const auto elapsed = static_cast<double>(at.count() - base_ns_) * clock_rate_ / 1e9;
    return static_cast<uint32_t>(static_cast<int64_t>(elapsed)) - packet.timestamp;
}

void Reception::begin(const RtpPacket& packet) {
    expected_before_ = expected();
    received_before_ = received();
    has_source_ = true;
    ssrc_ = packet.ssrc;
    first_ = highest_ = packet.sequence;
    received_ = 1;
    has_transit_ = false;
}

}  // namespace zan::media
