#include "platform/media/picture/voice_room.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/media/picture/any_line.h"

namespace zan::media {

using namespace std::chrono_literals;

namespace {

constexpr VoiceRoom::Time soon = 15s;  // until more is tried again

struct Passed {
    double packets = 0, lost = 0;  // lost: a part of them
    double sent = 0, arrived = 0;  // kbit, with the heads of the packets
};

Passed between(const StreamCounters& before, const StreamCounters& now) {
    constexpr double head = 40;
    const double packets = now.sent_packets - before.sent_packets;
    const double again = now.repeated_packets - before.repeated_packets;
    const double never = now.far_lost_packets - std::min(now.far_lost_packets, before.far_lost_packets);
    const double lost = std::min(std::max(again, never) / std::max(packets, 1.0), 1.0);
    const auto bytes =
        static_cast<double>(now.sent_bytes + now.repeated_bytes - before.sent_bytes - before.repeated_bytes);
    const double sent = (bytes + (packets + again) * head) / 125;
    return {packets, lost, sent, sent * (1 - lost)};
}

// What pictures may take at most, since the line is full: in kbit/s, as `kbits`, which they keep to.
double left_by_voice(const VoiceRoom::Moment& before, const VoiceRoom::Moment& now, uint32_t kbits) {
    constexpr double least_part = 0.45, most_part = 0.85;
    const std::chrono::duration<double> time = now.at - before.at;
    const Passed spoken = between(before.voice, now.voice), shown = between(before.pictures, now.pictures);
    return std::clamp((shown.arrived - spoken.sent) / time.count(), kbits * least_part, kbits * most_part);
}

}  // namespace

void VoiceRoom::pass(Time now, const StreamCounters& voice, const StreamCounters& pictures, uint32_t kbits) {
    constexpr Time settling = 200ms;
    grow(now);
    doubt(pictures);
    const Moment moment{now, voice, pictures};
    // What was sent before still arrives, or gets lost, for a moment.
    const Time settled = full_at_ + settling + Time(static_cast<int>(pictures.round_trip_ms));
    if (begun_.at == 0ms || (is_limited() && now < settled)) {
        begun_ = reported_ = moment;
        loses_much_ = false;
    }
    if (voice.reports_about_us != reported_.voice.reports_about_us) hear(moment, kbits);
}

void VoiceRoom::hear(const Moment& now, uint32_t kbits) {
    constexpr Time memory = 2s, quick = 1s;
    constexpr double few = 10, much = 0.1, little = 0.05, a_little_less = 0.92;  // packets, parts of them
    constexpr int often = 3;
    const Moment before = std::exchange(reported_, now);
    const Passed spoken = between(begun_.voice, now.voice), shown = between(begun_.pictures, now.pictures);
    const bool lost_much = std::exchange(loses_much_, between(before.voice, now.voice).lost > much);
    // Where anything gets lost pictures do as well, and fewer of them are no help. Nor are they after a gap, which
    // takes all at once. But a line that goes on losing much is full.
    const bool goes_on = lost_much && loses_much_, may_be_gap = !goes_on && now.at - before.at < quick;
    const double loss = spoken.lost - (goes_on ? std::min(shown.lost, little) : shown.lost);
    const double excess = loss - 1.5 * usual_loss_, packets = excess * spoken.packets;
    const bool is_full = excess > much && packets > few && !may_be_gap;
    // Where the line has been full, a little loss is a sign already, and a little less is enough.
    const bool is_nearly_full = is_limited() && excess > little && excess <= much && packets > few / 2;
    if (is_full || is_nearly_full) {
        const bool is_again = is_limited() && now.at - full_at_ < soon / 2;
        in_vain_ = loss > 0.7 * std::exchange(loss_, loss) && is_again ? in_vain_ + 1 : 0;
        if (!goes_on && !is_limited()) doubted_ = begun_;
        wait_for_more(now.at);
        if (in_vain_ >= often) {
            // It isn't for the pictures that the voice gets lost.
            usual_loss_ = loss;
            patience_ = soon / 3;
        } else {
            const double less = is_full ? left_by_voice(before, now, kbits) : rate_ * a_little_less;
            rate_ = proven_ = std::max(less, any_line::least);
        }
    } else if (now.at - begun_.at < memory) {
        return;
    } else {
        usual_loss_ = std::min(usual_loss_, std::max(loss, 0.0));
    }
    begun_ = now;
}

// Who reports rarely may tell later that a gap has taken the pictures, too.
void VoiceRoom::doubt(const StreamCounters& pictures) {
    if (!doubted_ || pictures.reports_about_us == reported_.pictures.reports_about_us) return;
    if (between(std::exchange(doubted_, std::nullopt)->pictures, pictures).lost > loss_ / 2) rate_ = proven_ = endless;
}

// As long as the line is as narrow as before, more is tried more and more rarely.
void VoiceRoom::wait_for_more(Time now) {
    constexpr Time longest = 2min;
    const Time since = now - std::exchange(full_at_, now);
    if (since > 4 * patience_)
        patience_ = soon;
    else if (since > soon / 2)
        patience_ = std::min(2 * patience_, longest);
}

// Hardly at first, then more and more boldly.
void VoiceRoom::grow(Time now) {
    constexpr double boldness = 0.2;
    if (!is_limited()) return;
    const double time = std::chrono::duration<double>(now - full_at_) / patience_;
    rate_ = std::min(proven_ * std::exp(boldness * time * time), endless);
}

uint32_t VoiceRoom::largest_packet() const {
    constexpr double longest = 16, least = 400;  // ms, bytes
    return is_limited() ? static_cast<uint32_t>(std::clamp(rate_ / 8 * longest, least, endless)) : UINT32_MAX;
}

}  // namespace zan::media
