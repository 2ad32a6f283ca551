/*
 * Tells by the picture numbers in slices whether a payload begins the picture that is due. take()
 * learns from a sequence set how many bits such a number has, and from each slice what comes next;
 * is_next() only compares. Until a readable sequence set has come, is_next() says no.
 */
#include "platform/media/picture/h264_order.h"

#include "platform/media/picture/bits.h"
#include "platform/media/picture/h264_packets.h"
#include "platform/media/picture/h264_sequence.h"

namespace zan::media {

namespace {

// A slice says it behind three other numbers.
uint32_t picture_number(std::span<const uint8_t> slice, uint32_t number_bits) {
    Bits bits(slice);
    bits.skip_numbers(3);
    return bits.take(number_bits);
}

}  // namespace

void H264Order::take(std::span<const uint8_t> payload) {
    for (const H264Unit& unit : units_beginning_in(payload)) {
        if (unit.type == H264Unit::sequence_set) number_bits_ = bits_of_picture_numbers(unit.content);
        // After a picture 5 on which others build, 6 is due; after one on which none builds, 5
        // again.
        if (unit.type == H264Unit::slice || unit.type == H264Unit::key_slice)
            next_ = picture_number(unit.content, number_bits_) + (unit.is_built_on ? 1 : 0);
    }
}

bool H264Order::is_next(std::span<const uint8_t> payload) const {
    const auto units = units_beginning_in(payload);
    if (units.empty() || !number_bits_) return false;
    const H264Unit& first = units.front();
    if (first.type == H264Unit::sequence_set) return true;
    // Numbers start again at 0: with 4 bits, 15 is followed by 16, which the mask turns into 0.
    return first.type == H264Unit::slice &&
           picture_number(first.content, number_bits_) == (next_ & ((1u << number_bits_) - 1));
}

}  // namespace zan::media
