#include "platform/media/rtp/jitter_buffer.h"

#include <algorithm>
#include <utility>

namespace zan::media {

using namespace std::chrono_literals;

namespace {
constexpr JitterBuffer::milliseconds longest_calm = 80s;
}

void JitterBuffer::clear() {
    for (Slot& slot : slots_) slot.is_full = false;
    waiting_ = 0;
    is_started_ = false;
    is_dry_ = true;
    first_waiting_ = deep_since_ = spare_since_ = dry_since_ = 0ms;
}

void JitterBuffer::put(const RtpPacket& packet, bool has_sound, bool restarted) {
    if (restarted) clear();
    if (!is_started_) {
        is_started_ = true;
        next_ = packet.sequence;
    }
    const int ahead = static_cast<int16_t>(packet.sequence - next_);
    if (ahead < 0) {
        ++late_;
        return;
    }
    if (ahead >= static_cast<int>(slots)) {
        clear();
        is_started_ = true;
        next_ = packet.sequence;
    }
    Slot& slot = at(packet.sequence);
    if (slot.is_full) return;  // a copy
    slot.is_full = true;
    slot.has_sound = has_sound;
    slot.payload_type = packet.payload_type;
    slot.timestamp = packet.timestamp;
    slot.payload.assign(packet.payload.begin(), packet.payload.end());
    if (has_sound) ++waiting_;
}

bool JitterBuffer::misses(uint16_t sequence) const {
    const int ahead = static_cast<int16_t>(sequence - next_);
    return is_started_ && ahead >= 0 && ahead < static_cast<int>(slots) && !slots_[sequence % slots].is_full;
}

void JitterBuffer::leave(Slot& slot) {
    if (slot.is_full && slot.has_sound) --waiting_;
    slot.is_full = false;
    ++next_;
}

JitterBuffer::Turn JitterBuffer::take(milliseconds now) {
    if (waiting_ == 0) {
        if (!std::exchange(is_dry_, true)) dry_since_ = now;
        if (std::exchange(is_pause_expected_, false)) dry_since_ = 0ms;
        first_waiting_ = deep_since_ = spare_since_ = 0ms;
        // What was lost at the end of a talk spurt is no longer waited for.
        while (is_started_ && at(next_).is_full) leave(at(next_));
        return {};
    }
    if (is_dry_) {
        if (!is_refilled(now)) return {};
        is_dry_ = false;
        // What piled up while nothing was played would stay behind as delay.
        while (!at(next_).is_full || !at(next_).has_sound || waiting_ * packet_time_ > depth_.excess + packet_time_)
            leave(at(next_));
    }
    const Slot* left_out = nullptr;
    if (is_too_deep(now) || has_spare(now)) {
        ++dropped_;
        left_out = at(next_).is_full && at(next_).has_sound ? &at(next_) : nullptr;
        leave(at(next_));
    }
    while (at(next_).is_full && !at(next_).has_sound) leave(at(next_));

    Slot& slot = at(next_);
    if (!slot.is_full) {
        leave(slot);
        const Slot& behind = at(next_);
        return {
            Turn::lost,
            behind.payload_type,
            {},
            behind.is_full && behind.has_sound ? std::span<const uint8_t>(behind.payload) : std::span<const uint8_t>(),
            0};
    }
    leave(slot);
    Turn turn{Turn::packet, slot.payload_type, slot.payload, {}, slot.timestamp};
    if (left_out && left_out->payload_type == slot.payload_type) turn.left_out = left_out->payload;
    return turn;
}

// What the first packet behind a gap says about the network.
void JitterBuffer::judge_gap(milliseconds now) {
    constexpr milliseconds longest_gap = 1s, rarely = 10s;
    const milliseconds since = std::exchange(dry_since_, 0ms);
    // Whoever is silent for longer has stopped speaking, or holds the call.
    if (since == 0ms || now - since > longest_gap) return;
    const milliseconds last = std::exchange(last_gap_, since);
    // Where only the clocks differ a moment is missing now and then. It has been bridged, and is in store from now on.
    goes_on_ = now - since <= packet_time_ && (last == 0ms || since - last > rarely);
    if (goes_on_) return;
    was_dry_ = true;
    // It was needed after all: the next time it is kept for longer.
    if (std::exchange(has_shrunk_, false)) calm_time_ = std::min(2 * calm_time_, longest_calm);
}

bool JitterBuffer::is_refilled(milliseconds now) {
    if (first_waiting_ == 0ms) {
        first_waiting_ = now;
        judge_gap(now);
    }
    if (std::exchange(goes_on_, false)) return true;
    const milliseconds wanted = was_dry_ ? depth_.refill : depth_.start;
    return waiting_ * packet_time_ >= wanted || now - first_waiting_ >= wanted;
}

bool JitterBuffer::is_too_deep(milliseconds now) {
    if (waiting_ < 2 || waiting_ * packet_time_ <= depth_.excess) {
        deep_since_ = 0ms;
        return false;
    }
    if (deep_since_ == 0ms) deep_since_ = now;
    const bool is_far_behind = waiting_ * packet_time_ > 2 * depth_.excess;
    if (now - deep_since_ < (is_far_behind ? depth_.patience / 10 : depth_.patience)) return false;
    deep_since_ = 0ms;
    return true;
}

// A pause of the network makes it deep; without another one that is only delay.
bool JitterBuffer::has_spare(milliseconds now) {
    const bool is_spare = waiting_ > 2 && (waiting_ - 1) * packet_time_ > depth_.calm;
    if (!is_spare || spare_since_ == 0ms) spare_since_ = now;
    if (now - spare_since_ < calm_time_) return false;
    spare_since_ = now;
    return has_shrunk_ = true;
}

}  // namespace zan::media
