/*
 * Reads the few things needed from an H.264 sequence set: the length of picture numbers,
 * interlacing and the range of brightness. The fields have no fixed places, so each one before a
 * wanted field must be passed in its exact order and length. sequence_in() finds the set in a
 * picture with start codes and removes the guard bytes before reading; bits_of_picture_numbers()
 * reads the set as it is given.
 */
#include "platform/media/picture/h264_sequence.h"

#include <algorithm>
#include <array>
#include <vector>

#include "platform/media/picture/bits.h"
#include "platform/media/picture/h264_packets.h"

namespace zan::media {

namespace {

constexpr std::array<uint8_t, 3> start_code{0, 0, 1};

// False: what stands behind can't be read.
bool pass_profile(Bits& bits) {
    const uint32_t profile = bits.take(8);
    bits.take(16);
    bits.number();
    constexpr uint32_t plain_profiles[] = {66, 77, 88};
    // Other profiles have more fields here, about colours and bit depths.
    if (std::ranges::count(plain_profiles, profile)) return true;
    constexpr uint32_t full_colour = 3;
    if (bits.number() == full_colour) return false;
    bits.skip_numbers(2);
    bits.take(1);
    // A set bit announces scaling lists, which aren't read here: all behind them would be found in
    // the wrong place.
    return bits.take(1) == 0;
}

void pass_picture_order(Bits& bits) {
    const uint32_t kind = bits.number();
    if (kind == 0) bits.number();
    if (kind != 1) return;
    bits.take(1);
    bits.skip_numbers(2);
    // The inner number says how many others follow it.
    bits.skip_numbers(bits.number());
}

H264Sequence read_sequence(std::span<const uint8_t> sequence_set) {
    H264Sequence sequence;
    Bits bits(sequence_set);
    if (!pass_profile(bits)) return sequence;
    bits.number();
    pass_picture_order(bits);
    bits.number();
    bits.take(1);
    bits.skip_numbers(2);
    // A 0 means interlaced. is_over() keeps a set that ended too early from counting as such.
    sequence.is_interlaced = !bits.take(1) && !bits.is_over();
    if (sequence.is_interlaced) bits.take(1);
    bits.take(1);
    if (bits.take(1)) bits.skip_numbers(4);
    if (!bits.take(1)) return sequence;  // nothing about how to show it
    constexpr uint32_t own_shape = 255;
    // Shape 255 is followed by width and height of a pixel, 16 bits each; other shapes are just a
    // number.
    if (bits.take(1) && bits.take(8) == own_shape) bits.take(32);
    if (bits.take(1)) bits.take(1);
    if (!bits.take(1)) return sequence;
    bits.take(3);
    sequence.has_full_range = bits.take(1);
    return sequence;
}

// A 3 keeps two zeros from being taken for a start code.
std::vector<uint8_t> without_guards(std::span<const uint8_t> unit) {
    std::vector<uint8_t> bytes;
    size_t zeros = 0;
    for (const uint8_t byte : unit) {
        // 0 0 3 1 becomes 0 0 1. The 3 also sets the count back, so 0 0 3 0 0 3 loses both guards.
        const bool is_guard = zeros >= 2 && byte == 3;
        if (!is_guard) bytes.push_back(byte);
        zeros = byte == 0 ? zeros + 1 : 0;
    }
    return bytes;
}

}  // namespace

uint32_t bits_of_picture_numbers(std::span<const uint8_t> sequence_set) {
    Bits bits(sequence_set);
    if (!pass_profile(bits)) return 0;
    // The number is stored less 4, and H.264 allows 4 to 16 bits: a stored 12 gives 16, a 13 is
    // refused.
    const uint32_t count = bits.number() + 4;
    return bits.is_over() || count > 16 ? 0 : count;
}

std::optional<H264Sequence> sequence_in(std::span<const uint8_t> picture) {
    for (;;) {
        const auto found = std::ranges::search(picture, start_code);
        const std::span<const uint8_t> unit(found.end(), picture.end());
        if (unit.empty()) return std::nullopt;
        const uint8_t type = unit[0] & 0x1f;
        // A sequence set comes before the slices it is for, so the search needn't go through their
        // many bytes.
        if (type == H264Unit::slice || type == H264Unit::key_slice) return std::nullopt;
        const auto end = std::ranges::search(unit, start_code).begin();
        if (type == H264Unit::sequence_set) return read_sequence(without_guards({unit.begin() + 1, end}));
        // Goes on at the next start code; where there is none, the next round finds an empty unit
        // and ends.
        picture = {end, unit.end()};
    }
}

}  // namespace zan::media
