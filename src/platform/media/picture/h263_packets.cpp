#include "platform/media/picture/h263_packets.h"

#include "platform/media/rtp/rtp_packet.h"

namespace zan::media {

namespace {

struct Piece {
    std::span<const uint8_t> bytes;
    uint8_t unused_at_start, unused_at_end;  // bits that belong to the neighbours
};

// The head is longer where a packet begins in the middle of a row of blocks.
Piece piece_in(std::span<const uint8_t> payload) {
    if (payload.empty()) return {};
    const uint8_t flags = payload[0];
    const size_t head = !(flags & 0x80) ? 4 : !(flags & 0x40) ? 8 : 12;
    if (payload.size() <= head) return {};
    return {payload.subspan(head), static_cast<uint8_t>(flags >> 3 & 7), static_cast<uint8_t>(flags & 7)};
}

bool begins_picture(const Piece& piece) {
    return piece.bytes.size() > 4 && piece.unused_at_start == 0 && piece.bytes[0] == 0 && piece.bytes[1] == 0 &&
           (piece.bytes[2] & 0xfc) == 0x80;
}

}  // namespace

void unpack_h263(std::span<const uint8_t> packet, const PayloadTaker& taker) {
    if (const auto read = read_rtp(packet)) taker(read->payload, read->marker);
}

bool begins_h263_picture(std::span<const uint8_t> payload) { return begins_picture(piece_in(payload)); }

bool join_h263(std::span<const uint8_t> payload, CodedPicture& picture) {
    const Piece piece = piece_in(payload);
    if (piece.bytes.empty()) return false;
    auto rest = piece.bytes;
    if (picture.bytes.empty()) {
        if (!begins_picture(piece)) return false;
        picture.stands_alone = !(piece.bytes[4] & 2);
    } else if (piece.unused_at_start) {
        picture.bytes.back() |= rest[0] & (0xff >> piece.unused_at_start);
        rest = rest.subspan(1);
    }
    picture.bytes.insert(picture.bytes.end(), rest.begin(), rest.end());
    picture.bytes.back() &= static_cast<uint8_t>(0xff << piece.unused_at_end);
    return true;
}

}  // namespace zan::media
