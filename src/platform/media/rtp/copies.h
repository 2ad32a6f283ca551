// Packets that carry those before them once more, so that a lost one is no loss (RFC 2198).
#pragma once

#include <cstdint>
#include <deque>
#include <span>
#include <vector>

#include "platform/media/rtp/rtp_packet.h"

namespace zan::media {

// What one packet of codec data was.
struct Block {
    uint8_t payload_type = 0;
    uint32_t timestamp = 0;
    std::vector<uint8_t> payload;
};

class Copies {
public:
    // The payload of a packet with this block and the last `count` before it. The span holds until the next call.
    std::span<const uint8_t> add(Block block, size_t count);
    void forget() { sent_.clear(); }

private:
    std::deque<Block> sent_;
    std::vector<uint8_t> packet_;
};

// The packets as they would have come without copies, the newest last. Empty when it isn't readable.
std::vector<RtpPacket> taken_apart(const RtpPacket& packet);

}  // namespace zan::media
