/*
 * Takes H.263 payloads apart and joins what they carry into coded pictures, for both kinds of
 * payload head, and cuts a picture into payloads of the newer kind. In joining, the bytes gathered
 * so far are the state: while there are none, only a payload that begins a picture is accepted,
 * and later ones are appended in the order of the calls. Gaps between payloads aren't noticed
 * here, and a new picture has to start with an empty CodedPicture. The first payload also settles
 * whether the picture stands alone.
 */
#include "platform/media/picture/h263_packets.h"

#include <algorithm>

#include "platform/media/picture/bits.h"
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
    // The two top bits choose the head: 0x00 has 4 bytes, 0x80 has 8, 0xc0 has 12.
    const size_t head = !(flags & 0x80) ? 4 : !(flags & 0x40) ? 8 : 12;
    if (payload.size() <= head) return {};
    // Flags of 0x1a give 3 unused bits at the start and 2 at the end.
    return {payload.subspan(head), static_cast<uint8_t>(flags >> 3 & 7), static_cast<uint8_t>(flags & 7)};
}

bool begins_picture(std::span<const uint8_t> bytes) {
    // The start code has 22 bits, 16 zeros and 100000, so the two lowest bits of the third byte
    // are left out. With more than four bytes, bits 35 to 38 are there for stands_alone().
    return bytes.size() > 4 && bytes[0] == 0 && bytes[1] == 0 && (bytes[2] & 0xfc) == 0x80;
}

// `bytes` begin a picture.
bool stands_alone(std::span<const uint8_t> bytes) {
    const auto bits = [&](size_t at, uint32_t count) { return Bits(bytes, at).take(count); };
    constexpr uint32_t longer_head = 7, with_options = 1;
    if (bits(35, 3) != longer_head) return bits(38, 1) == 0;
    // With options, 18 more bits stand before the kind of picture: 41 + 18 = 59. Kind 0 builds on
    // no other picture.
    return bits(bits(38, 3) == with_options ? 59 : 41, 3) == 0;
}

std::span<const uint8_t> behind_newer_head(std::span<const uint8_t> payload) {
    if (payload.size() < 2) return {};
    // Bytes 0x06 0x28 mean one extra byte and a repeated head of 5, so the picture goes on behind
    // 2 + 1 + 5 = 8 bytes.
    const size_t repeated_head = (payload[0] & 1u) << 5 | payload[1] >> 3, parts = payload[0] >> 1 & 1;
    const size_t head = 2 + parts + repeated_head;
    return payload.size() > head ? payload.subspan(head) : std::span<const uint8_t>();
}

// A piece that begins with a start code comes without its two zeros.
constexpr uint8_t has_start_code = 4;

}  // namespace

void unpack_h263(std::span<const uint8_t> packet, const PayloadTaker& taker) {
    if (const auto read = read_rtp(packet)) taker(read->payload, read->marker);
}

bool begins_h263_picture(std::span<const uint8_t> payload) {
    const Piece piece = piece_in(payload);
    return piece.unused_at_start == 0 && begins_picture(piece.bytes);
}

bool join_h263(std::span<const uint8_t> payload, CodedPicture& picture) {
    const Piece piece = piece_in(payload);
    if (piece.bytes.empty()) return false;
    auto rest = piece.bytes;
    if (picture.bytes.empty()) {
        if (!begins_h263_picture(payload)) return false;
        picture.stands_alone = stands_alone(piece.bytes);
    } else if (piece.unused_at_start) {
        // Two packets share this byte. With 3 unused bits the mask is 0x1f: the low five bits come
        // from here, the upper three are there already.
        picture.bytes.back() |= rest[0] & (0xff >> piece.unused_at_start);
        rest = rest.subspan(1);
    }
    picture.bytes.insert(picture.bytes.end(), rest.begin(), rest.end());
    // Clears the bits that the next piece brings, as it adds them with an OR: 5 unused bits leave
    // 0xe0.
    picture.bytes.back() &= static_cast<uint8_t>(0xff << piece.unused_at_end);
    return true;
}

void cut_newer_h263(std::span<const uint8_t> picture, size_t largest, const PayloadTaker& taker) {
    // The two zeros of the start code aren't sent, the flag in the first payload stands for them.
    // `largest` must be over 2, or no piece would get any bytes. With 1002, a picture of 2002
    // bytes becomes two payloads of 1002.
    constexpr size_t head = 2, zeros = 2;
    uint8_t flags = has_start_code;
    std::vector<uint8_t> payload;
    for (auto rest = picture.subspan(zeros); !rest.empty(); flags = 0) {
        const auto piece = rest.first(std::min(rest.size(), largest - head));
        rest = rest.subspan(piece.size());
        payload = {flags, 0};
        payload.insert(payload.end(), piece.begin(), piece.end());
        taker(payload, rest.empty());
    }
}

bool begins_newer_h263_picture(std::span<const uint8_t> payload) {
    const auto bytes = behind_newer_head(payload);
    // More than two bytes here are more than four once the zeros are back, as many as
    // begins_picture() asks for.
    return bytes.size() > 2 && payload[0] & has_start_code && (bytes[0] & 0xfc) == 0x80;
}

bool join_newer_h263(std::span<const uint8_t> payload, CodedPicture& picture) {
    const auto bytes = behind_newer_head(payload);
    const bool begins = picture.bytes.empty();
    if (bytes.empty() || (begins && !begins_newer_h263_picture(payload))) return false;
    // This may also happen in the middle of a picture, where a later piece begins with a start
    // code. It must come before stands_alone(), which counts its bits from the first zero.
    if (payload[0] & has_start_code) picture.bytes.insert(picture.bytes.end(), 2, 0);
    picture.bytes.insert(picture.bytes.end(), bytes.begin(), bytes.end());
    if (begins) picture.stands_alone = stands_alone(picture.bytes);
    return true;
}

}  // namespace zan::media
