// Between a sound card and the beat lies no more sound than their two clocks need: more would only be delay.
#pragma once

#include <mutex>
#include <span>
#include <vector>

#include "platform/media/sound/frame.h"

namespace zan::media {

class CardStore {
public:
    void put(std::span<const int16_t> samples);
    // Silence while there isn't enough.
    void take(std::span<int16_t> out);

private:
    void once_a_second();
    void shorten(size_t count);
    void lengthen();

    static constexpr size_t least_reserve = engine_rate / 100;  // 10 ms

    std::mutex mutex_;
    std::vector<int16_t> samples_;
    bool is_dry_ = true, is_short_ = false;
    size_t reserve_ = least_reserve;  // so much later than usual either side may come
    size_t lowest_ = 0;               // what was always left over since `taken_` began to count
    size_t taken_ = 0;
    uint32_t calm_seconds_ = 0;
};

}  // namespace zan::media
