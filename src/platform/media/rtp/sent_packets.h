// The newest packets that left: what the far end misses is sent again, as it was or as a stream of its own (RFC 4588).
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "platform/media/rtp/port_pair.h"

namespace zan::media {

// Of a stream of pictures; two seconds or so. Whoever receives them counts on it.
constexpr uint16_t packets_to_repeat = 512;

class SentPackets {
public:
    void keep(size_t packets) { kept_.assign(packets, {}); }

    // `resent_type`: the payload type that it has in the stream of its own, 0: it goes out as it was.
    void add(std::span<const uint8_t> packet, uint8_t resent_type);

    struct Again {
        std::vector<uint8_t> packet{};  // nothing when it is too old, or was missed too often
        bool in_own_stream = false;
    };
    // As it left. Nothing when it is too old.
    std::span<const uint8_t> find(uint16_t number) const;
    // Who asks once more for what still waits to leave, or has left again after `since`, would get it twice.
    Again again(uint16_t number, ArrivalTime since);
    void has_left_again(uint16_t number, ArrivalTime now);

private:
    struct Kept {
        std::vector<uint8_t> packet{};
        uint8_t resent_type = 0;
        int times_left = 0;
        ArrivalTime left_again{};  // endless: it waits to
    };

    std::vector<Kept> kept_;    // by number
    uint16_t next_number_ = 0;  // in the stream of its own
};

}  // namespace zan::media
