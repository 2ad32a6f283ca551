/*
 * Packs two samples into one byte and unpacks them again, as G.722 does. A filter splits the sound
 * into a lower and an upper half; for each, a band predicts the next value and only the difference
 * is sent, in six and two bits. Encoder and decoder run the same learn on the same bits, which
 * keeps their predictions equal without sending them: any change to its arithmetic, even to a
 * rounding, has to reach both sides.
 */
#include "platform/media/sound/g722.h"

#include <algorithm>

namespace zan::media {

namespace {

constexpr int saturated(int value) { return std::clamp(value, -32768, 32767); }

// Splits the sound into its halves, and puts them together again.
constexpr int mirror_filter[] = {3, -11, 12, 32, -210, 951, 3876, -805, 362, -156, 53, -11};

// The even places take the coefficients forwards, the odd ones backwards. These add up to 4096, so
// a steady 1000 gives 4096000 in both sums.
std::pair<int, int> filter(const std::array<int, 24>& window) {
    int even = 0, odd = 0;
    for (size_t i = 0; i < std::size(mirror_filter); ++i) {
        even += window[2 * i] * mirror_filter[i];
        odd += window[2 * i + 1] * mirror_filter[std::size(mirror_filter) - 1 - i];
    }
    return {even, odd};
}

void move_into(std::array<int, 24>& window, int first, int second) {
    std::shift_left(window.begin(), window.end(), 2);
    window[22] = first;
    window[23] = second;
}

template <size_t size>
void put_first(std::array<int, size>& values, int newest) {
    std::shift_right(values.begin(), values.end(), 1);
    values[0] = newest;
}

// Where one of the steps between two levels ends, for the six bits of the lower half
constexpr int low_limits[] = {35,  72,  110, 150,  190,  233,  276,  323,  370,  422,  473,  530,  587,  650, 714,
                              786, 858, 940, 1023, 1121, 1219, 1339, 1458, 1612, 1765, 1980, 2195, 2557, 2919};
constexpr int high_limit = 564;

// The levels that the bits stand for. Prediction uses four bits of the lower half: a network may take the others.
constexpr int levels_of_six[] = {-136,   -136,   -136,  -136,  -24808, -21904, -19008, -16704, -14984, -13512, -12280,
                                 -11192, -10232, -9360, -8576, -7856,  -7192,  -6576,  -6000,  -5456,  -4944,  -4464,
                                 -4008,  -3576,  -3168, -2776, -2400,  -2032,  -1688,  -1360,  -1040,  -728,   24808,
                                 21904,  19008,  16704, 14984, 13512,  12280,  11192,  10232,  9360,   8576,   7856,
                                 7192,   6576,   6000,  5456,  4944,   4464,   4008,   3576,   3168,   2776,   2400,
                                 2032,   1688,   1360,  1040,  728,    432,    136,    -432,   -136};
constexpr int levels_of_four[] = {0,     -20456, -12896, -8968, -6288, -4240, -2584, -1200,
                                  20456, 12896,  8968,   6288,  4240,  2584,  1200,  0};
constexpr int levels_of_two[] = {-7408, -1616, 7408, 1616};

// How much coarser the next step is after each of them
constexpr int coarser_after_four[] = {-60, 3042, 1198, 538, 334, 172, 58, -30, 3042, 1198, 538, 334, 172, 58, -30, -60};
constexpr int coarser_after_two[] = {798, -214, 798, -214};

// One doubling in 32 even steps, beginning at 2048: entry 16 is 2896, about 2048 times the root of
// 2.
constexpr int powers[] = {2048, 2093, 2139, 2186, 2233, 2282, 2332, 2383, 2435, 2489, 2543,
                          2599, 2656, 2714, 2774, 2834, 2896, 2960, 3025, 3091, 3158, 3228,
                          3298, 3371, 3444, 3520, 3597, 3676, 3756, 3838, 3922, 4008};

// -1 is as near as 0, and -32768 gives 32767, so both signs share the same limits.
int distance(int error) { return error < 0 ? -(error + 1) : error; }

// Counts the limits that the error has reached. With a step of 4096 the limits hold as they stand:
// 100 passes 35 and 72, so level is 2 and the bits are 59, which stand for 728 * 4096 >> 15 = 91.
// For -100 they are 31, which stand for -91. The codes 0 to 3 never come out of here.
int low_bits_for(int error, int step) {
    int level = 0;
    while (level < std::ssize(low_limits) && distance(error) >= low_limits[level] * step >> 12) ++level;
    if (error >= 0) return 61 - level;
    return level < 2 ? 63 - level : 33 - level;
}

int high_bits_for(int error, int step) {
    // 3 and 2 are near and far above the prediction, 1 and 0 near and far below it.
    const bool is_far = distance(error) >= high_limit * step >> 12;
    return error < 0 ? !is_far : 3 - is_far;
}

int scaled(int level, int step) { return level * step >> 15; }

}  // namespace

void G722Band::learn(int difference, int coarser, int coarsest, int step_shift) {
    // The old value leaks away by 1/128 each time, so that both sides come together again after
    // lost bytes. Each 2048 doubles the step: in the lower band 0 gives 32 and 2048 gives 64.
    coarseness_ = std::clamp((coarseness_ * 127 >> 7) + coarser, 0, coarsest);
    const int shift = step_shift - (coarseness_ >> 11), power = powers[coarseness_ >> 6 & 31];
    step_ = (shift < 0 ? power << -shift : power >> shift) << 2;

    // Both sums need the predictions that this difference was measured against, so they come
    // before the new ones are made.
    const int heard = saturated(expected_ + difference), sum = saturated(expected_by_differences_ + difference);
    const auto is_like = [](int one, int other) { return (one < 0) == (other < 0); };

    const int pull = std::min(is_like(sum, sums_[0]) ? -saturated(weights_[0] * 4) : saturated(weights_[0] * 4), 32767);
    const int second =
        std::clamp((is_like(sum, sums_[1]) ? 128 : -128) + (pull >> 7) + (weights_[1] * 32512 >> 15), -12288, 12288);
    const int first = saturated((is_like(sum, sums_[0]) ? 192 : -192) + (weights_[0] * 32640 >> 15));
    // The second weight is limited first because it sets the room for the first: between 3072 and
    // 27648, so the limits of the clamp never cross.
    const int most = saturated(15360 - second);
    weights_ = {std::clamp(first, -most, most), second};

    for (size_t i = 0; i < differences_.size(); ++i) {
        // A difference of 0 has no direction: the weights only shrink a little.
        const int change = difference == 0 ? 0 : is_like(difference, differences_[i]) ? 128 : -128;
        difference_weights_[i] = saturated(change + (difference_weights_[i] * 32640 >> 15));
    }
    // Not earlier: the comparisons above need the values of the steps before.
    put_first(differences_, difference);
    put_first(heard_, heard);
    put_first(sums_, sum);

    int by_sound = 0, by_differences = 0;
    for (size_t i = 0; i < heard_.size(); ++i) by_sound += weights_[i] * saturated(heard_[i] * 2) >> 15;
    for (size_t i = 0; i < differences_.size(); ++i)
        by_differences += difference_weights_[i] * saturated(differences_[i] * 2) >> 15;
    expected_by_differences_ = saturated(by_differences);
    expected_ = saturated(saturated(by_sound) + expected_by_differences_);
}

void G722Halves::learn(int low_bits, int high_bits) {
    const int four = low_bits >> 2;
    low_.learn(scaled(levels_of_four[four], low_.step()), coarser_after_four[four], 18432, 8);
    high_.learn(scaled(levels_of_two[high_bits], high_.step()), coarser_after_two[high_bits], 22528, 10);
}

uint8_t G722Voice::encode(int16_t first, int16_t second) {
    move_into(window_, first, second);
    const auto [even, odd] = filter(window_);
    // The sum of both is the lower half, their difference the upper. A steady 1000 becomes 8192000
    // >> 14 = 500 below and 0 above, so each half fits into 15 bits.
    const int low = low_bits_for(saturated(saturated((even + odd) >> 14) - low_.expected()), low_.step());
    const int high = high_bits_for(saturated(saturated((odd - even) >> 14) - high_.expected()), high_.step());
    learn(low, high);
    return static_cast<uint8_t>(high << 6 | low);
}

std::pair<int16_t, int16_t> G722Ear::decode(uint8_t byte) {
    const int low_bits = byte & 0x3f, high_bits = byte >> 6;
    const auto heard = [](const G722Band& band, int level) {
        return std::clamp(band.expected() + scaled(level, band.step()), -16384, 16383);
    };
    // All six bits count for what is heard. This must be worked out before learn, which replaces
    // the prediction and the step.
    const int low = heard(low_, levels_of_six[low_bits]), high = heard(high_, levels_of_two[high_bits]);
    learn(low_bits, high_bits);
    move_into(window_, low + high, low - high);
    const auto [even, odd] = filter(window_);
    // The odd sum is the earlier sample. The smaller shift makes up for the halving in encode: 500
    // * 4096 >> 11 is 1000 again.
    return {static_cast<int16_t>(saturated(odd >> 11)), static_cast<int16_t>(saturated(even >> 11))};
}

}  // namespace zan::media
