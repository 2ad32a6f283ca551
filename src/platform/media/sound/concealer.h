// Where a packet is missing, speech goes on for a moment as it was: its last pitch period repeats and fades.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace zan::media {

class Concealer {
public:
    explicit Concealer(uint32_t sample_rate);

    // real sound; its first samples are blended with what was made up before them.
    void heard(std::span<int16_t> samples);
    void fill(size_t samples, std::vector<int16_t>& out);

private:
    void find_period();
    int16_t next();

    const size_t shortest_, longest_, fading_, blending_;
    std::vector<int16_t> past_;  // the newest last
    size_t period_ = 0;          // 0 while nothing is missing
    size_t made_up_ = 0;
};

}  // namespace zan::media
