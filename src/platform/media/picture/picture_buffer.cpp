#include "platform/media/picture/picture_buffer.h"

#include <algorithm>
#include <utility>

namespace zan::media {

using namespace std::chrono_literals;

namespace {
// Who puts whole pictures into packets sends few of them.
constexpr size_t long_packet = 2048;
constexpr uint16_t room_of_long_ones = 64;
}  // namespace

void PictureBuffer::clear() {
    for (Slot& slot : slots_) slot = {};
    is_started_ = lost_ = false;
}

void PictureBuffer::put(const RtpPacket& packet, bool begins, bool restarted, milliseconds now) {
    if (restarted) clear();
    if (!is_started_) {
        is_started_ = true;
        next_ = end_ = asked_to_ = handed_on_ = packet.sequence;
    }
    learn_answer_time(at(packet.sequence), now);
    const auto ahead = static_cast<int16_t>(packet.sequence - next_);
    if (ahead < 0) return;  // too late, or a copy
    // So far behind that the oldest packets must make room: they are given up.
    const uint16_t room = packet.payload.size() > long_packet ? room_of_long_ones : slots;
    while (static_cast<uint16_t>(packet.sequence - next_) >= room) {
        at(next_++).is_full = false;
        lost_ = true;
    }
    if (static_cast<int16_t>(end_ - next_) < 0) end_ = next_;
    if (static_cast<int16_t>(asked_to_ - next_) < 0) asked_to_ = next_;
    if (static_cast<int16_t>(packet.sequence - end_) >= 0) end_ = static_cast<uint16_t>(packet.sequence + 1);
    Slot& slot = at(packet.sequence);
    slot.is_full = true;
    slot.begins = begins;
    slot.marker = packet.marker;
    slot.payload_type = packet.payload_type;
    slot.timestamp = packet.timestamp;
    slot.arrived = now;
    slot.payload.assign(packet.payload.begin(), packet.payload.end());
}

std::optional<PictureBuffer::Whole> PictureBuffer::take(milliseconds now) {
    // Usual packets find their room again, long ones would pile up.
    for (; handed_on_ != next_; ++handed_on_)
        if (Slot& slot = at(handed_on_); !slot.is_full && slot.payload.capacity() > long_packet) slot = {};
    uint16_t last = 0;
    while (is_started_) {
        if (find_end(last)) break;
        if (!skip_gap(now)) return std::nullopt;
    }
    if (!is_started_) return std::nullopt;
    const Slot& first = at(next_);
    Whole whole{first.timestamp, first.payload_type, lost_};
    lost_ = false;
    for (const uint16_t behind = static_cast<uint16_t>(last + 1); next_ != behind; ++next_) {
        at(next_).is_full = false;
        whole.payloads.emplace_back(at(next_).payload);
    }
    return whole;
}

std::vector<uint16_t> PictureBuffer::missing(milliseconds now) {
    constexpr milliseconds soonest = 20ms;
    std::vector<uint16_t> missing;
    for (uint16_t number = next_; number != end_; ++number) {
        Slot& slot = at(number);
        if (slot.is_full) continue;
        if (static_cast<int16_t>(number - asked_to_) >= 0)
            slot.first_asked = now;
        else if (now - slot.arrived < std::max(answer_time_ * 3 / 2, soonest))
            continue;
        slot.arrived = now;
        missing.push_back(number);
    }
    asked_to_ = end_;
    return missing;
}

// Also from an answer that came too late: the next one will be waited for.
void PictureBuffer::learn_answer_time(Slot& slot, milliseconds now) {
    constexpr milliseconds longest = 1s;
    const milliseconds asked = std::exchange(slot.first_asked, 0ms);
    if (asked > 0ms && now - asked < longest) answer_time_ += (now - asked - answer_time_) / 4;
}

// The packet that ends the picture which is next: marked, or followed by one of another time.
bool PictureBuffer::find_end(uint16_t& last) {
    const uint32_t timestamp = at(next_).timestamp;
    for (uint16_t sequence = next_; sequence != end_ && at(sequence).is_full; ++sequence) {
        if (at(sequence).timestamp != timestamp) return true;
        last = sequence;
        if (at(sequence).marker) return true;
    }
    return false;
}

// After a gap only a picture that is there from its beginning is of use.
bool PictureBuffer::skip_gap(milliseconds now) {
    uint16_t gap = next_;
    while (gap != end_ && at(gap).is_full) ++gap;
    uint16_t behind = gap;
    while (behind != end_ && !at(behind).is_full) ++behind;
    const milliseconds patience = patience_ > 0ms ? patience_ : std::clamp(answer_time_ * 2, 100ms, 500ms);
    if (behind == end_ || now - at(behind).arrived < patience) return false;
    while (behind != end_ && !(at(behind).is_full && at(behind).begins)) ++behind;
    for (; next_ != behind; ++next_) at(next_).is_full = false;
    lost_ = true;
    return next_ != end_;
}

}  // namespace zan::media
