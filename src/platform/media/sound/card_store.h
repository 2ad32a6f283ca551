// Between a sound card and the beat lies no more sound than their two clocks need: more would only be delay.
#pragma once

#include <mutex>
#include <span>
#include <vector>

#include "platform/media/sound/frame.h"

namespace zan::media {

class CardStore {
public:
    explicit CardStore(uint32_t rate) : rate_(rate) {}

    uint32_t rate() const { return rate_; }
    void put(std::span<const int16_t> samples);
    // Silence while there isn't enough.
    void take(std::span<int16_t> out);

private:
    void once_a_second();
    void shorten(size_t count);
    void lengthen();

    const size_t rate_;
    const size_t a_step_ = rate_ / 200;  // 5 ms
    const size_t least_reserve_ = 2 * a_step_;

    std::mutex mutex_;
    std::vector<int16_t> samples_;
    bool is_dry_ = true, is_short_ = false;
    size_t reserve_ = least_reserve_;  // so much later than usual either side may come
    size_t lowest_ = 0;                // what was always left over since `taken_` began to count
    size_t taken_ = 0;
    uint32_t calm_seconds_ = 0;
};

}  // namespace zan::media
