// Several packets added up (XOR): with all but one of them the sum gives the one that is missing (RFC 5109).
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace zan::media {

class PacketSum {
public:
    // A whole RTP packet. Its number and its source don't count.
    void add(std::span<const uint8_t> packet);

    // The only packet that was added an odd number of times; nothing when that can't be one.
    std::optional<std::vector<uint8_t>> packet(uint16_t number, uint32_t ssrc) const;

    // As what a correction packet carries, with the numbers of the packets that were added. They lie closer together
    // than `most_packets`, the first one first.
    std::vector<uint8_t> payload(std::span<const uint16_t> numbers) const;
    struct Read;
    static std::optional<Read> read(std::span<const uint8_t> payload);

    static constexpr size_t most_packets = 48, longest_head = 18;

private:
    std::array<uint8_t, 2> marks_{};  // the first two bytes
    uint32_t timestamp_ = 0;
    uint16_t size_ = 0;  // of the body
    std::vector<uint8_t> body_;
};

struct PacketSum::Read {
    std::vector<uint16_t> numbers{};
    PacketSum sum{};
};

}  // namespace zan::media
