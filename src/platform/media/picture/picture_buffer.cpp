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

void PictureBuffer::restart() {
    for (Slot& slot : slots_) slot = {};
    is_started_ = has_given_up_ = false;
    lost_ = true;  // what comes now may build on pictures that nobody has seen
    last_correction_.reset();
}

// All that was missed while the line was gone would hold up the new pictures for seconds.
bool PictureBuffer::follows_outage(uint16_t number, milliseconds now) {
    constexpr milliseconds outage = 300ms;
    constexpr int many = 10;
    return is_started_ && static_cast<int16_t>(number - end_) > many &&
           now - at(static_cast<uint16_t>(end_ - 1)).arrived > outage;
}

void PictureBuffer::put(const RtpPacket& packet, bool begins, bool restarted, milliseconds now) {
    if (restarted || follows_outage(packet.sequence, now)) restart();
    Slot* const slot = find_room(packet.sequence, packet.payload.size() > long_packet ? room_of_long_ones : slots, now);
    if (!slot) return;
    slot->begins = begins;
    slot->marker = packet.marker;
    slot->payload_type = packet.payload_type;
    slot->timestamp = packet.timestamp;
    slot->payload.assign(packet.payload.begin(), packet.payload.end());
}

void PictureBuffer::pass(uint16_t number, bool restarted, milliseconds now) {
    if (restarted || follows_outage(number, now)) restart();
    if (Slot* const slot = find_room(number, slots, now)) slot->is_correction = true;
    if (!last_correction_ || static_cast<int16_t>(number - newest_correction_) > 0) newest_correction_ = number;
    if (!last_correction_) corrected_to_ = number;
    last_correction_ = now;
}

// Nothing when it comes too late, or is a copy.
PictureBuffer::Slot* PictureBuffer::find_room(uint16_t number, uint16_t room, milliseconds now) {
    if (!is_started_) {
        is_started_ = true;
        next_ = end_ = asked_to_ = handed_on_ = number;
    }
    learn_answer_time(at(number), now);
    if (static_cast<int16_t>(number - next_) < 0) return nullptr;
    // So far behind that the oldest packets must make room: they are given up.
    while (static_cast<uint16_t>(number - next_) >= room) {
        at(next_++).is_full = false;
        lost_ = has_given_up_ = true;
    }
    if (static_cast<int16_t>(end_ - next_) < 0) end_ = next_;
    if (static_cast<int16_t>(asked_to_ - next_) < 0) asked_to_ = next_;
    if (static_cast<int16_t>(number - end_) >= 0) end_ = static_cast<uint16_t>(number + 1);
    Slot& slot = at(number);
    slot.is_full = true;
    slot.is_correction = false;
    slot.arrived = now;
    return &slot;
}

std::optional<PictureBuffer::Whole> PictureBuffer::take(milliseconds now, const IsNext& is_next) {
    // Usual packets find their room again, long ones would pile up.
    for (; handed_on_ != next_; ++handed_on_)
        if (Slot& slot = at(handed_on_); !slot.is_full && slot.payload.capacity() > long_packet) slot = {};
    uint16_t last = 0;
    while (is_started_) {
        leave_corrections();
        if (find_end(last)) break;
        if (!skip_gap(now, is_next)) return std::nullopt;
    }
    if (!is_started_) return std::nullopt;
    const Slot& first = at(next_);
    Whole whole{first.timestamp, first.payload_type, lost_};
    lost_ = has_given_up_ = false;
    for (const uint16_t behind = static_cast<uint16_t>(last + 1); next_ != behind; ++next_) {
        at(next_).is_full = false;
        if (!at(next_).is_correction) whole.payloads.emplace_back(at(next_).payload);
    }
    return whole;
}

std::vector<uint16_t> PictureBuffer::missing(milliseconds now) {
    constexpr milliseconds soonest = 20ms;
    std::vector<uint16_t> missing;
    uint16_t number = next_;
    for (; number != end_; ++number) {
        Slot& slot = at(number);
        if (slot.is_full) continue;
        if (static_cast<int16_t>(number - asked_to_) >= 0) {
            if (may_be_corrected(number, now)) break;
            slot.first_asked = now;
        } else if (now - slot.arrived < std::max(answer_time_ * 3 / 2, soonest)) {
            continue;
        }
        slot.arrived = now;
        missing.push_back(number);
    }
    asked_to_ = number;
    // Several corrections may come one behind the other.
    corrected_to_ = newest_correction_;
    return missing;
}

// Corrections come behind what they correct. Where they are usual the next one is waited for.
bool PictureBuffer::may_be_corrected(uint16_t number, milliseconds now) {
    constexpr milliseconds usual = 1s, longest_wait = 100ms;
    if (!last_correction_ || now - *last_correction_ > usual) return false;
    if (static_cast<int16_t>(corrected_to_ - number) > 0) return false;
    while (number != end_ && !at(number).is_full) ++number;
    return now - at(number).arrived < longest_wait;
}

// Also from an answer that came too late: the next one will be waited for.
void PictureBuffer::learn_answer_time(Slot& slot, milliseconds now) {
    constexpr milliseconds usual = 1s, longest = 3s;
    const milliseconds asked = std::exchange(slot.first_asked, 0ms);
    if (asked == 0ms || now - asked > longest) return;
    answered_at_ = now;
    longest_answer_time_ = std::max(now - asked, longest_answer_time_ * 7 / 8);
    gets_answers_ = true;
    if (now - asked < usual) answer_time_ += (now - asked - answer_time_) / 4;
}

void PictureBuffer::leave_corrections() {
    while (next_ != end_ && at(next_).is_full && at(next_).is_correction) at(next_++).is_full = false;
}

// The packet that ends the picture which is next: marked, or followed by one of another time.
bool PictureBuffer::find_end(uint16_t& last) {
    const uint32_t timestamp = at(next_).timestamp;
    for (uint16_t sequence = next_; sequence != end_ && at(sequence).is_full; ++sequence) {
        if (at(sequence).is_correction) continue;
        if (at(sequence).timestamp != timestamp) return true;
        last = sequence;
        if (at(sequence).marker) return true;
    }
    return false;
}

// After a gap only a picture that is there from its beginning is of use.
bool PictureBuffer::skip_gap(milliseconds now, const IsNext& is_next) {
    const auto has_picture = [&](uint16_t number) { return at(number).is_full && !at(number).is_correction; };
    uint16_t gap = next_;
    while (gap != end_ && at(gap).is_full) ++gap;
    uint16_t behind = gap;
    while (behind != end_ && !has_picture(behind)) ++behind;
    if (behind == end_) return false;
    const bool lacks_nothing =
        gap == next_ && !lost_ && at(behind).begins && is_next && is_next(at(behind).payload_type, at(behind).payload);
    if (!lacks_nothing && may_still_come(at(gap), at(behind), now)) return false;
    while (behind != end_ && !(has_picture(behind) && at(behind).begins)) ++behind;
    for (; next_ != behind; ++next_) at(next_).is_full = false;
    if (!lacks_nothing) lost_ = has_given_up_ = true;
    return next_ != end_;
}

// When a line has suddenly become narrow, what is sent again waits on it, too: but nothing brings back sharp pictures
// sooner.
bool PictureBuffer::may_still_come(const Slot& missing, const Slot& behind, milliseconds now) {
    constexpr milliseconds wait_on_full_line = 500ms, longest = 3s;
    constexpr int tries = 5;
    const milliseconds waited = now - behind.arrived;
    if (patience_ > 0ms) return waited < patience_;
    const milliseconds patience = std::clamp(answer_time_ * 2, 100ms, 500ms);
    if (waited < patience) return true;
    if (missing.first_asked == 0ms || !gets_answers_) return false;
    const bool is_answered = answered_at_ >= missing.first_asked;
    if (waited < patience + wait_on_full_line) return true;
    if (is_answered && waited < std::min(longest_answer_time_ * tries, longest)) return true;
    gets_answers_ = is_answered;
    return false;
}

}  // namespace zan::media
