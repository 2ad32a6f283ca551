// The newest packets that left: what the far end misses is sent again, as it was or as a stream of its own (RFC 4588).
#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace zan::media {

class SentPackets {
public:
    // `resent_type`: the payload type of the stream of its own, 0: none was agreed on.
    void keep(size_t packets, uint8_t resent_type);
    // Its packets are encrypted once more, so they are kept in the clear.
    bool have_own_stream() const { return resent_type_ != 0; }

    void add(std::span<const uint8_t> packet);

    // The packet as it is to be sent; nothing when it is too old, or was missed too often.
    std::vector<uint8_t> again(uint16_t number);

private:
    struct Kept {
        std::vector<uint8_t> packet{};
        int times_left = 0;
    };

    std::vector<Kept> kept_;  // by number
    uint8_t resent_type_ = 0;
    uint16_t next_number_ = 0;  // in the stream of its own
};

}  // namespace zan::media
