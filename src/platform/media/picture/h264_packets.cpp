#include "platform/media/picture/h264_packets.h"

#include <algorithm>
#include <array>

#include "platform/media/rtp/rtp_packet.h"

namespace zan::media {

namespace {

enum Unit : uint8_t { slice = 1, key_slice = 5, sequence_set = 7, delimiter = 9, several = 24, fragment = 28 };
constexpr uint8_t type_bits = 0x1f;
constexpr uint8_t fragment_starts = 0x80, fragment_ends = 0x40;
constexpr uint8_t start_code[] = {0, 0, 0, 1};

// The unit that starts behind the next start code; empty at the end.
std::span<const uint8_t> next_unit(std::span<const uint8_t>& rest) {
    constexpr std::array<uint8_t, 3> code{0, 0, 1};
    const auto begin = std::search(rest.begin(), rest.end(), code.begin(), code.end());
    if (begin == rest.end()) return {};
    rest = rest.subspan(static_cast<size_t>(begin - rest.begin()) + code.size());
    const auto next = std::search(rest.begin(), rest.end(), code.begin(), code.end());
    auto unit = rest.first(static_cast<size_t>(next - rest.begin()));
    rest = rest.subspan(unit.size());
    // A longer start code begins with one more zero, and padding is zeros.
    while (!unit.empty() && unit.back() == 0) unit = unit.first(unit.size() - 1);
    return unit;
}

void cut_unit(std::span<const uint8_t> unit, size_t largest, bool is_last, const PayloadTaker& taker) {
    if (unit.size() <= largest) return taker(unit, is_last);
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
        taker(piece, is_last && ends);
        unit = unit.subspan(size);
    }
}

bool is_single(uint8_t type) { return type >= 1 && type < several; }

void add_unit(std::span<const uint8_t> unit, CodedPicture& picture) {
    picture.stands_alone |= (unit[0] & type_bits) == key_slice;
    picture.bytes.insert(picture.bytes.end(), std::begin(start_code), std::end(start_code));
    picture.bytes.insert(picture.bytes.end(), unit.begin(), unit.end());
}

bool join_several(std::span<const uint8_t> units, CodedPicture& picture) {
    while (units.size() > 2) {
        const size_t size = read16(units.data());
        units = units.subspan(2);
        if (size == 0 || size > units.size() || !is_single(units[0] & type_bits)) return false;
        add_unit(units.first(size), picture);
        units = units.subspan(size);
    }
    return units.empty();
}

bool join_fragment(std::span<const uint8_t> payload, CodedPicture& picture) {
    if (payload.size() < 3) return false;
    const uint8_t flags = payload[1], type = flags & type_bits;
    const bool starts = flags & fragment_starts;
    if (!is_single(type) || (starts && (flags & fragment_ends))) return false;
    if (starts) {
        const uint8_t head[] = {static_cast<uint8_t>((payload[0] & ~type_bits) | type)};
        add_unit(head, picture);
    } else if (picture.bytes.empty()) {
        return false;
    }
    picture.bytes.insert(picture.bytes.end(), payload.begin() + 2, payload.end());
    return true;
}

}  // namespace

void cut_h264(std::span<const uint8_t> picture, size_t largest, const PayloadTaker& taker) {
    auto unit = next_unit(picture);
    while (!unit.empty()) {
        const auto next = next_unit(picture);
        cut_unit(unit, largest, next.empty(), taker);
        unit = next;
    }
}

bool begins_h264_picture(std::span<const uint8_t> payload) {
    if (payload.size() < 3) return false;
    uint8_t type = payload[0] & type_bits;
    if (type == several) {
        if (payload.size() < 5) return false;
        payload = payload.subspan(3);
        type = payload[0] & type_bits;
    } else if (type == fragment) {
        if (!(payload[1] & fragment_starts)) return false;
        type = payload[1] & type_bits;
        payload = payload.subspan(1);
    }
    if (type == sequence_set || type == delimiter) return true;
    // The number of its first block comes first in a slice; a single set bit is 0.
    return (type == slice || type == key_slice) && payload.size() > 1 && (payload[1] & 0x80);
}

bool join_h264(std::span<const uint8_t> payload, CodedPicture& picture) {
    if (payload.size() < 2 || (payload[0] & 0x80)) return false;
    const uint8_t type = payload[0] & type_bits;
    if (type == several) return join_several(payload.subspan(1), picture);
    if (type == fragment) return join_fragment(payload, picture);
    if (!is_single(type)) return false;
    add_unit(payload, picture);
    return true;
}

}  // namespace zan::media
