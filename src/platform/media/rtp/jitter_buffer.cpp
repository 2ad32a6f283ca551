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
    first_waiting_ = deep_since_ = spare_since_ = 0ms;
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
        const bool is_pause = std::exchange(is_pause_expected_, false);
        if (!is_dry_ && !is_pause) was_dry_ = true;
        is_dry_ = true;
        first_waiting_ = deep_since_ = spare_since_ = 0ms;
        // It was needed after all: the next time it is kept for longer.
        if (!is_pause && std::exchange(has_shrunk_, false)) calm_time_ = std::min(2 * calm_time_, longest_calm);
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
    if (is_too_deep(now) || has_spare(now)) {
        ++dropped_;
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
    return {Turn::packet, slot.payload_type, slot.payload, {}, slot.timestamp};
}

bool JitterBuffer::is_refilled(milliseconds now) {
    const milliseconds wanted = was_dry_ ? depth_.refill : depth_.start;
    if (first_waiting_ == 0ms) first_waiting_ = now;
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
