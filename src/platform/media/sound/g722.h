// G.722 at 64 kbit/s: a byte for two samples at 16 kHz. The lower half of what is heard gets six bits, the upper two.
#pragma once

#include <array>
#include <cstdint>
#include <utility>

namespace zan::media {

// What both ends expect of the next sample of a half, and how far off it may be. They learn it from the same bits.
class G722Band {
public:
    explicit G722Band(int step) : step_(step) {}

    int expected() const { return expected_; }
    int step() const { return step_; }
    // `coarser`: how much the logarithm of the step grows, up to `coarsest`.
    void learn(int difference, int coarser, int coarsest, int step_shift);

private:
    int expected_ = 0, step_, coarseness_ = 0;
    int expected_by_differences_ = 0;
    std::array<int, 2> sums_{}, heard_{}, weights_{};          // the newest first
    std::array<int, 6> differences_{}, difference_weights_{};  // the newest first
};

class G722Halves {
protected:
    void learn(int low_bits, int high_bits);

    G722Band low_{32}, high_{8};
    std::array<int, 24> window_{};
};

class G722Voice : G722Halves {
public:
    uint8_t encode(int16_t first, int16_t second);
};

class G722Ear : G722Halves {
public:
    std::pair<int16_t, int16_t> decode(uint8_t byte);
};

}  // namespace zan::media
