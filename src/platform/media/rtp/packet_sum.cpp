/*
 * Keeps the XOR of the heads, sizes and bodies of RTP packets and turns it into a correction
 * payload or back into one packet. A sender adds its packets and asks for the payload; a receiver
 * reads that, adds the packets that came, and gets the one that is left. Adding the same packet
 * twice takes it out again.
 */
#include "platform/media/rtp/packet_sum.h"

#include <algorithm>

#include "platform/media/rtp/rtp_packet.h"

namespace zan::media {

namespace {

constexpr uint8_t extended = 0x80, many_packets = 0x40, version_bits = 0xc0, version = 0x80;
constexpr size_t head_size = 10, few = 16;

}  // namespace

// The packet must hold at least the fixed head. A shorter body counts as if zeros followed it.
void PacketSum::add(std::span<const uint8_t> packet) {
    const auto body = packet.subspan(rtp_head_size);
    marks_[0] ^= packet[0];
    marks_[1] ^= packet[1];
    timestamp_ ^= read32(&packet[4]);
    size_ ^= static_cast<uint16_t>(body.size());
    body_.resize(std::max(body_.size(), body.size()));
    for (size_t i = 0; i < body.size(); ++i) body_[i] ^= body[i];
}

std::optional<std::vector<uint8_t>> PacketSum::packet(uint16_t number, uint32_t ssrc) const {
    // Sizes that don't cancel can exceed what is held: bodies of 4 and 3 bytes give 4 ^ 3 = 7, but
    // only 4 bytes are there.
    if (size_ > body_.size()) return std::nullopt;
    std::vector<uint8_t> packet(rtp_head_size);
    // The top two bits hold a mere sum or the flags of a correction, so the version is set anew.
    packet[0] = static_cast<uint8_t>(version | (marks_[0] & ~version_bits));
    packet[1] = marks_[1];
    write16(&packet[2], number);
    write32(&packet[4], timestamp_);
    write32(&packet[8], ssrc);
    packet.insert(packet.end(), body_.begin(), body_.begin() + size_);
    return packet;
}

std::vector<uint8_t> PacketSum::payload(std::span<const uint16_t> numbers) const {
    const uint16_t first = numbers.front();
    // The cast carries the distance over the wrap: from 65535 to 3 it is 4. From 16 on the long
    // mask is needed. `numbers` must not be empty.
    const bool is_long = static_cast<uint16_t>(numbers.back() - first) >= few;
    const size_t mask_size = is_long ? most_packets / 8 : few / 8;
    std::vector<uint8_t> payload(head_size + 2 + mask_size);
    payload[0] = static_cast<uint8_t>((is_long ? many_packets : 0) | (marks_[0] & ~version_bits));
    payload[1] = marks_[1];
    write16(&payload[2], first);
    write32(&payload[4], timestamp_);
    write16(&payload[8], size_);
    write16(&payload[head_size], static_cast<uint32_t>(body_.size()));
    for (const uint16_t number : numbers) {
        const auto place = static_cast<uint16_t>(number - first);
        // Place 10 sets 0x20 in the second byte of the mask.
        payload[head_size + 2 + place / 8] |= static_cast<uint8_t>(0x80 >> place % 8);
    }
    payload.insert(payload.end(), body_.begin(), body_.end());
    return payload;
}

std::optional<PacketSum::Read> PacketSum::read(std::span<const uint8_t> payload) {
    if (payload.size() < head_size + 2 || payload[0] & extended) return std::nullopt;
    const size_t mask_size = payload[0] & many_packets ? most_packets / 8 : few / 8;
    const size_t body_size = read16(&payload[head_size]);
    const auto behind = payload.subspan(head_size + 2);
    // The body's length is only what the payload claims, so it has to fit before anything behind
    // the head is read.
    if (behind.size() < mask_size + body_size) return std::nullopt;

    Read read;
    for (size_t place = 0; place < mask_size * 8; ++place)
        if (behind[place / 8] & 0x80 >> place % 8)
            read.numbers.push_back(static_cast<uint16_t>(read16(&payload[2]) + place));
    read.sum.marks_ = {payload[0], payload[1]};
    read.sum.timestamp_ = read32(&payload[4]);
    read.sum.size_ = read16(&payload[8]);
    const auto body = behind.subspan(mask_size, body_size);
    read.sum.body_.assign(body.begin(), body.end());
    return read;
}

}  // namespace zan::media
