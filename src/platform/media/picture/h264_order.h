// H.264 counts the pictures on which others build: so it shows whether one is missing between two that came.
#pragma once

#include <cstdint>
#include <span>

namespace zan::media {

class H264Order {
public:
    // Of the pictures that came, one payload after the other. Payloads come from anybody.
    void take(std::span<const uint8_t> payload);

    // With this payload the picture begins that comes next, as far as others build on it.
    bool is_next(std::span<const uint8_t> payload) const;

private:
    uint32_t number_bits_ = 0;  // 0: not known yet
    uint32_t next_ = 0;
};

}  // namespace zan::media
