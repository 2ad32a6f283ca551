/*
 * Reads and writes the heads of RTP packets without copying a payload: read_rtp checks each length
 * before it uses it and answers views into the given bytes, so these must outlive the packet.
 */
#include "platform/media/rtp/rtp_packet.h"

#include <cstring>

namespace zan::media {

std::optional<RtpPacket> read_rtp(std::span<const uint8_t> bytes) {
    if (bytes.size() < rtp_head_size || bytes[0] >> 6 != 2) return std::nullopt;
    const size_t mixed = 4u * (bytes[0] & 0x0f);
    size_t head = rtp_head_size + mixed;
    if (bytes[0] & 0x10) {
        if (bytes.size() < head + 4) return std::nullopt;
        // The extension tells its length in words behind its own four bytes: 2 means 12 bytes in
        // all.
        head += 4 + 4u * read16(&bytes[head + 2]);
    }
    size_t end = bytes.size();
    if (bytes[0] & 0x20) {
        const size_t padding = bytes.back();
        // The last byte counts itself, too, so 0 can't be right.
        if (padding == 0 || padding > end) return std::nullopt;
        end -= padding;
    }
    if (head > end) return std::nullopt;
    return RtpPacket{static_cast<uint8_t>(bytes[1] & 0x7f),
                     (bytes[1] & 0x80) != 0,
                     read16(&bytes[2]),
                     read32(&bytes[4]),
                     read32(&bytes[8]),
                     bytes.subspan(head, end - head),
                     bytes.subspan(rtp_head_size, mixed)};
}

std::span<uint8_t> unwrapped(std::span<uint8_t> bytes, const RtpPacket& packet, size_t wrapping, uint8_t payload_type) {
    const auto head = static_cast<size_t>(packet.payload.data() - bytes.data());
    // Old and new place overlap. This overwrites the wrapping bytes, so whoever needs them reads
    // them before.
    std::memmove(&bytes[wrapping], bytes.data(), head);
    bytes = bytes.subspan(wrapping);
    bytes[1] = static_cast<uint8_t>((bytes[1] & 0x80) | (payload_type & 0x7f));
    return bytes;
}

void write_rtp_head(std::span<uint8_t, rtp_head_size> out, const RtpPacket& packet) {
    out[0] = 0x80;
    out[1] = static_cast<uint8_t>((packet.marker ? 0x80 : 0) | (packet.payload_type & 0x7f));
    write16(&out[2], packet.sequence);
    write32(&out[4], packet.timestamp);
    write32(&out[8], packet.ssrc);
}

}  // namespace zan::media
