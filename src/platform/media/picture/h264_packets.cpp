/*
 * Cuts H.264 units into RTP payloads and joins payloads into a picture whose units each have a
 * start code. A payload holds one unit, several small ones or a fragment of a large one, told
 * apart by the type in its first byte. Joining relies on payloads in their order, since a later
 * fragment is simply appended to what is there. units_beginning_in() only looks: it shows which
 * units start in a payload, and begins_h264_picture() judges by the first of them.
 */
#include "platform/media/picture/h264_packets.h"

#include <algorithm>

#include "platform/media/rtp/rtp_packet.h"

namespace zan::media {

namespace {

using enum H264Unit::Type;
constexpr uint8_t several = 24, fragment = 28;
constexpr uint8_t type_bits = 0x1f, importance_bits = 0x60;
constexpr uint8_t fragment_starts = 0x80, fragment_ends = 0x40;
constexpr uint8_t start_code[] = {0, 0, 0, 1};

// Types 1 to 23 are units themselves; from 24 on they say how a payload is packed.
bool is_single(uint8_t type) { return type >= 1 && type < several; }

void add_unit(std::span<const uint8_t> unit, CodedPicture& picture) {
    // One key slice is enough. A fragmented one counts as well, since its rebuilt head comes
    // through here.
    picture.stands_alone |= (unit[0] & type_bits) == key_slice;
    picture.bytes.insert(picture.bytes.end(), std::begin(start_code), std::end(start_code));
    picture.bytes.insert(picture.bytes.end(), unit.begin(), unit.end());
}

bool join_several(std::span<const uint8_t> units, CodedPicture& picture) {
    while (units.size() > 2) {
        const size_t size = read16(units.data());
        units = units.subspan(2);
        // Units before a bad one stay in the picture, although the answer is false.
        if (size == 0 || size > units.size() || !is_single(units[0] & type_bits)) return false;
        add_unit(units.first(size), picture);
        units = units.subspan(size);
    }
    // One or two bytes left over can't be a size with a unit behind it, so the payload is refused.
    return units.empty();
}

bool join_fragment(std::span<const uint8_t> payload, CodedPicture& picture) {
    if (payload.size() < 3) return false;
    const uint8_t flags = payload[1], type = flags & type_bits;
    const bool starts = flags & fragment_starts;
    // A unit that fits into one fragment must not be sent as one, so start and end together are
    // refused.
    if (!is_single(type) || (starts && (flags & fragment_ends))) return false;
    if (starts) {
        // The unit's own head isn't sent. It is rebuilt from both bytes: 0x7c and 0x85 give 0x60 |
        // 5 = 0x65, a key slice.
        const uint8_t head[] = {static_cast<uint8_t>((payload[0] & ~type_bits) | type)};
        add_unit(head, picture);
    } else if (picture.bytes.empty()) {
        return false;
    }
    // No start code here: these bytes go on with the unit added last.
    picture.bytes.insert(picture.bytes.end(), payload.begin() + 2, payload.end());
    return true;
}

}  // namespace

void cut_h264(std::span<const uint8_t> unit, size_t largest, bool ends_picture, const PayloadTaker& taker) {
    // What is longer than `largest` always becomes at least two pieces, so none has both the start
    // and the end flag, which join_fragment() would refuse. `largest` must be over 2. With 1202, a
    // unit of 3001 bytes loses its head and goes out as 1200, 1200 and 600 bytes, each behind two
    // bytes of its own.
    if (unit.size() <= largest) return taker(unit, ends_picture);
    std::vector<uint8_t> piece;
    const uint8_t head = unit[0];
    unit = unit.subspan(1);
    for (bool starts = true; !unit.empty(); starts = false) {
        const size_t size = std::min(unit.size(), largest - 2);
        const bool ends = size == unit.size();
        piece = {
            static_cast<uint8_t>((head & ~type_bits) | fragment),
            static_cast<uint8_t>((head & type_bits) | (starts ? fragment_starts : 0) | (ends ? fragment_ends : 0))};
        piece.insert(piece.end(), unit.begin(), unit.begin() + static_cast<ptrdiff_t>(size));
        // Just the last piece of the last unit ends the picture. The piece is overwritten in the
        // next round, so the taker may use it only during the call.
        taker(piece, ends_picture && ends);
        unit = unit.subspan(size);
    }
}

// The contents point into the payload, which must outlive them.
std::vector<H264Unit> units_beginning_in(std::span<const uint8_t> payload) {
    std::vector<H264Unit> units;
    const auto add = [&](uint8_t head, std::span<const uint8_t> content) {
        units.push_back({static_cast<uint8_t>(head & type_bits), (head & importance_bits) != 0, content});
    };
    if (payload.size() < 2) return units;
    const uint8_t type = payload[0] & type_bits;
    if (type == several) {
        for (payload = payload.subspan(1); payload.size() > 2;) {
            // A unit that claims more than is there is cut short, not refused as in
            // join_several(): 500 with 100 bytes left gives 100.
            const size_t size = std::min<size_t>(read16(payload.data()), payload.size() - 2);
            if (size == 0) break;
            add(payload[2], payload.subspan(3, size - 1));
            payload = payload.subspan(2 + size);
        }
    } else if (type == fragment) {
        // No unit begins in a later fragment, so the list stays empty.
        if (payload[1] & fragment_starts)
            add(static_cast<uint8_t>((payload[0] & importance_bits) | (payload[1] & type_bits)), payload.subspan(2));
    } else {
        add(payload[0], payload.subspan(1));
    }
    return units;
}

bool begins_h264_picture(std::span<const uint8_t> payload) {
    const auto units = units_beginning_in(payload);
    if (units.empty()) return false;
    const auto& [type, is_built_on, content] = units.front();
    // These two stand before the slices of a picture, so they begin one.
    if (type == sequence_set || type == delimiter) return true;
    // The number of its first block comes first in a slice; a single set bit is 0.
    return (type == slice || type == key_slice) && !content.empty() && (content[0] & 0x80);
}

bool join_h264(std::span<const uint8_t> payload, CodedPicture& picture) {
    // The top bit of a unit's head must be 0 in H.264.
    if (payload.size() < 2 || (payload[0] & 0x80)) return false;
    const uint8_t type = payload[0] & type_bits;
    if (type == several) return join_several(payload.subspan(1), picture);
    if (type == fragment) return join_fragment(payload, picture);
    if (!is_single(type)) return false;
    add_unit(payload, picture);
    return true;
}

}  // namespace zan::media
