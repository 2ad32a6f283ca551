// Numbers of so many bits each, as heads of pictures have them. Behind the end there are zeros.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

namespace zan::media {

class Bits {
public:
    explicit Bits(std::span<const uint8_t> bytes, size_t first = 0) : bytes_(bytes), at_(first) {}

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
    void skip_numbers(uint32_t count) {
        for (; count > 0 && !is_over(); --count) number();
    }
    bool is_over() const { return at_ >= bytes_.size() * 8; }

private:
    std::span<const uint8_t> bytes_;
    size_t at_;
};

}  // namespace zan::media
