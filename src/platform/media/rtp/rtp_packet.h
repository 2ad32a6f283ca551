// The fixed head of an RTP packet, read from what anybody may send and written for our own.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>

namespace zan::media {

constexpr size_t rtp_head_size = 12;

struct RtpPacket {
    uint8_t payload_type = 0;
    bool marker = false;
    uint16_t sequence = 0;
    uint32_t timestamp = 0;
    uint32_t ssrc = 0;
    std::span<const uint8_t> payload{};
    std::span<const uint8_t> mixed{};  // the sources whose sound a conference has mixed into it, four bytes each
};

// Nothing when the bytes are no whole RTP packet of version 2.
std::optional<RtpPacket> read_rtp(std::span<const uint8_t> bytes);

void write_rtp_head(std::span<uint8_t, rtp_head_size> out, const RtpPacket& packet);

// The packet that another one carries behind `wrapping` bytes of its payload: the head moves up to it. `packet` is what
// read_rtp said of these bytes.
std::span<uint8_t> unwrapped(std::span<uint8_t> bytes, const RtpPacket& packet, size_t wrapping, uint8_t payload_type);

// RTCP may come to the RTP port when the far end uses one port for both.
inline bool looks_like_rtcp(std::span<const uint8_t> bytes) {
    return bytes.size() >= 8 && bytes[1] >= 192 && bytes[1] <= 223;
}

inline uint16_t read16(const uint8_t* at) { return static_cast<uint16_t>(at[0] << 8 | at[1]); }
inline uint32_t read32(const uint8_t* at) { return static_cast<uint32_t>(read16(at)) << 16 | read16(at + 2); }
inline void write16(uint8_t* at, uint32_t value) {
    at[0] = static_cast<uint8_t>(value >> 8);
    at[1] = static_cast<uint8_t>(value);
}
inline void write32(uint8_t* at, uint32_t value) {
    write16(at, value >> 16);
    write16(at + 2, value);
}

}  // namespace zan::media
