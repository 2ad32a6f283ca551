#include "platform/media/picture/h264_order.h"

#include <algorithm>

#include "platform/media/picture/h264_packets.h"

namespace zan::media {

namespace {

class Bits {
public:
    explicit Bits(std::span<const uint8_t> bytes) : bytes_(bytes) {}

    uint32_t take(uint32_t count) {
        uint32_t value = 0;
        for (; count > 0; --count, ++at_)
            value = value << 1 | (at_ / 8 < bytes_.size() ? bytes_[at_ / 8] >> (7 - at_ % 8) & 1 : 0);
        return value;
    }
    // Numbers that are as long as they are large (Exp-Golomb)
    uint32_t number() {
        uint32_t zeros = 0;
        while (!is_over() && take(1) == 0) ++zeros;
        return zeros < 32 ? (1u << zeros) - 1 + take(zeros) : 0;
    }
    bool is_over() const { return at_ >= bytes_.size() * 8; }

private:
    const std::span<const uint8_t> bytes_;
    size_t at_ = 0;
};

// A slice says it behind three other numbers.
uint32_t picture_number(std::span<const uint8_t> slice, uint32_t number_bits) {
    Bits bits(slice);
    for (int before = 0; before < 3; ++before) bits.number();
    return bits.take(number_bits);
}

// 0: it can't be found here.
uint32_t bits_of_numbers(std::span<const uint8_t> sequence_set) {
    Bits bits(sequence_set);
    const uint32_t profile = bits.take(8);
    bits.take(16);
    bits.number();
    constexpr uint32_t plain_profiles[] = {66, 77, 88};
    if (std::ranges::count(plain_profiles, profile) == 0) {
        constexpr uint32_t full_colour = 3;
        if (bits.number() == full_colour) return 0;
        bits.number();
        bits.number();
        bits.take(1);
        if (bits.take(1)) return 0;
    }
    const uint32_t count = bits.number() + 4;
    return bits.is_over() || count > 16 ? 0 : count;
}

}  // namespace

void H264Order::take(std::span<const uint8_t> payload) {
    for (const H264Unit& unit : units_beginning_in(payload)) {
        if (unit.type == H264Unit::sequence_set) number_bits_ = bits_of_numbers(unit.content);
        if (unit.type == H264Unit::slice || unit.type == H264Unit::key_slice)
            next_ = picture_number(unit.content, number_bits_) + (unit.is_built_on ? 1 : 0);
    }
}

bool H264Order::is_next(std::span<const uint8_t> payload) const {
    const auto units = units_beginning_in(payload);
    if (units.empty() || !number_bits_) return false;
    const H264Unit& first = units.front();
    if (first.type == H264Unit::sequence_set) return true;
    return first.type == H264Unit::slice &&
           picture_number(first.content, number_bits_) == (next_ & ((1u << number_bits_) - 1));
}

}  // namespace zan::media
