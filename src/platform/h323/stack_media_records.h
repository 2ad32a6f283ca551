// What the service and an H.323 stack tell each other about sound and pictures, byte by byte as the stack has it. Rates
// count 100 bit/s. `reserved` is what neither side of this service uses.
#pragma once

#include <cstddef>
#include <cstdint>

#include "platform/h323/stack_records.h"

namespace zan::h323 {

// ---- What this side can do, before a call and whenever it changes

// The lowest is offered first.
enum SoundRank : uint32_t {
    // These nine names count up from 0 to 8, while SoundOrder has 16 places: the last seven have
    // no name here.
    rank_g711a,
    rank_g711u,
    rank_g7231,
    rank_g728,
    rank_g729,
    rank_g729a,
    rank_g722_64,
    rank_g722_56,
    rank_g722_48,
    sound_ranks = 16
};
enum PictureRank : uint32_t {
    // The numbers are written out because they have gaps: 0, 4, 12, 14, 15, 17 and 19 to 21 have
    // no name.
    rank_h264_baseline = 1,
    rank_h264_main = 2,
    rank_h264_high = 3,
    rank_h263_sif = 5,
    rank_h263_4sif = 6,
    rank_h263_vga = 7,
    rank_h263_svga = 8,
    rank_h263_xga = 9,
    rank_h263_16cif = 10,
    rank_h263_4cif = 11,
    rank_h263_cif = 13,
    rank_h263_qcif = 16,
    rank_h263_sqcif = 18,
    // The length of PictureOrder::ranks, not a rank.
    picture_ranks = 22
};
struct SoundOrder {
    uint32_t ranks[sound_ranks];
};
struct PictureOrder {
    uint32_t ranks[picture_ranks];
};

// The gaps that alignment leaves are part of the layout: `level` lies at 6 after the byte at 4,
// and has_max_mbps at 12 after the byte at 9. Moving a member or changing its width can shift all
// that follows.
struct H264Ability {
    uint32_t exists = 0;
    uint8_t profile = 0;
    uint16_t level = 0;
    uint8_t payload_type = 0;
    uint8_t frame_rate = 0;
    uint32_t has_max_mbps = 0, max_mbps = 0;
    uint32_t has_max_fs = 0;
    uint16_t max_fs = 0;
    uint32_t reserved = 0;
};
static_assert(sizeof(H264Ability) == 32 && offsetof(H264Ability, max_fs) == 24);

// A size of H.263 that has no name.
struct H263Custom {
    uint16_t max_width = 0, max_height = 0;
    uint16_t min_width = 0, min_height = 0;
    uint32_t frame_rate = 0;  // 0: there is none
    uint8_t any_pixels = 0;   // of whatever shape
    // Fills 13 to 527, so that max_bit_rate lies at 528.
    uint8_t reserved[515] = {};
    // In steps of 100 bit/s: 3840 is 384 kbit/s.
    uint32_t max_bit_rate = 0;
    uint8_t reserved2[92] = {};
    uint16_t payload_type = 0;
    uint32_t pixel_codes[14] = {};  // H.245: 1 is square
    uint8_t has_pixel_codes = 0;
    // At most 14, the places in pixel_codes.
    uint8_t pixel_code_count = 0;
};
static_assert(sizeof(H263Custom) == 688 && offsetof(H263Custom, max_bit_rate) == 528 &&
              offsetof(H263Custom, payload_type) == 624 && offsetof(H263Custom, pixel_codes) == 628);

// One direction of a kind of picture.
struct PictureAbility {
    uint8_t reserved[2] = {};
    // PictureSet::h263 runs the other way: place i here is place 4 - i there. CIF is 2 in both,
    // but QCIF is 3 here and 1 there.
    uint8_t h263[5] = {};  // from 16CIF down to SQCIF
    uint32_t rfc = 0;
    uint8_t has_h264 = 0;
    uint8_t h264_count = 0;
    H264Ability h264[4];
    uint8_t reserved2[168] = {};
    uint16_t has_custom_sizes = 0;
    uint16_t custom_size_count = 0;
    H263Custom custom_sizes[8];
    uint32_t rates[4] = {};
    uint16_t always_1 = 1;
};
static_assert(sizeof(PictureAbility) == 5840 && offsetof(PictureAbility, h264) == 16 &&
              offsetof(PictureAbility, custom_sizes) == 316 && offsetof(PictureAbility, rates) == 5820);

struct OwnAbilities {
    uint32_t bandwidth = 0;
    uint8_t reserved[8] = {};
    uint32_t h235_policy = 0;
    uint8_t reserved2[13] = {};
    uint8_t always_1 = 1;
    uint8_t reserved3[9] = {};
    uint8_t resends_pictures = 0;  // lost packets of them
    uint8_t reserved3b[5] = {};
    uint8_t h239 = 0;  // presentations
    uint8_t always_1_too[2] = {1, 1};
    uint32_t presentation_rate = 0;
    uint8_t reserved4[16] = {};
    // Four times 5840 bytes, from 68 up to the sounds at 23428. Each direction of each stream has
    // its own record, so they can differ.
    PictureAbility sends_picture, takes_picture, sends_presentation, takes_presentation;

    // The order is that of SoundRank but for the reserved byte: rank_g728 is 3, while its byte is
    // the fifth, at 23432. So a rank can't serve as an index into these bytes.
    uint8_t g711a = 0, g711u = 0, g7231 = 0, reserved5 = 0, g728 = 0, g729 = 0, g729a = 0;
    uint8_t g722_64 = 0, g722_56 = 0, g722_48 = 0;
    // Reaches from 23438 to 27015, which puts the digits at 27016.
    uint8_t reserved6[3578] = {};
    uint8_t digits_by_h245 = 0;
    uint8_t digits_as_events = 0;
    uint8_t digits_as_tones = 0;
    uint8_t event_payload_type = 0;
    uint8_t reserved7[176] = {};
};
static_assert(sizeof(OwnAbilities) == 27196 && offsetof(OwnAbilities, always_1) == 29 &&
              offsetof(OwnAbilities, h239) == 45 && offsetof(OwnAbilities, presentation_rate) == 48 &&
              offsetof(OwnAbilities, sends_picture) == 68 && offsetof(OwnAbilities, g711a) == 23428 &&
              offsetof(OwnAbilities, digits_by_h245) == 27016);

// ---- What both sides can do, as the stack found out

enum SoundBit : uint32_t {
    // Places of bits, not masks, and numbered otherwise than SoundRank. G.711 A-law together with
    // G.729 is 1 << 0 | 1 << 10, or 1025. The places 9 and 12 to 14 have no name.
    bit_g711a = 0,
    bit_g711a_56 = 1,
    bit_g711u = 2,
    bit_g711u_56 = 3,
    bit_g722_64 = 4,
    bit_g722_56 = 5,
    bit_g722_48 = 6,
    bit_g728 = 7,
    bit_g7231 = 8,
    bit_g729 = 10,
    bit_g729a = 11,
    bit_events = 15,
};

struct SoundSet {
    uint32_t codecs = 0;  // by SoundBit
    uint8_t reserved[12] = {};
    uint32_t event_payload_type = 0;
    uint8_t reserved2[5220] = {};
};
static_assert(sizeof(SoundSet) == 5240);

struct H263Entry {
    uint16_t exists = 0;   // bit 0
    // The time from one picture to the next: 1 is about 30 pictures a second, 2 is 15. A larger
    // number is slower.
    uint8_t interval = 0;  // 1/30 s
    uint32_t max_bit_rate = 0;
    uint8_t reserved[92] = {};
    uint16_t payload_type = 0;
};
static_assert(sizeof(H263Entry) == 104);

// Not laid out like H264Ability, though it tells much the same: `exists` has one byte here instead
// of four, and max_fs four instead of two. Values have to be moved one by one, not as a block.
struct H264Entry {
    uint8_t exists = 0;
    uint8_t profile = 0;
    uint16_t level = 0;
    uint16_t payload_type = 0;
    uint8_t frame_rate = 0;
    uint32_t has_max_mbps = 0, max_mbps = 0;
    uint32_t has_max_fs = 0, max_fs = 0;
    uint8_t reserved[16] = {};
    uint32_t max_bit_rate = 0;
    uint8_t reserved2[100] = {};
};
static_assert(sizeof(H264Entry) == 144);

struct PictureSet {
    uint8_t reserved = 0;
    uint32_t rates[2] = {};
    H263Entry h263[5];  // from SQCIF up to 16CIF
    H264Entry h264[4];
    uint8_t reserved2[128] = {};
    // The same record as in PictureAbility, so an entry has the same layout on both ways.
    H263Custom custom_sizes[8];
    uint8_t reserved3[584] = {};
};
static_assert(sizeof(PictureSet) == 7324 && offsetof(PictureSet, custom_sizes) == 1236);

// abilities_compared gets three of these: the common one and one for either side. 5240 + 2 * 7324
// + 104 makes 19992 bytes, with no gap between the members.
struct AbilitySet {
    SoundSet sound;
    PictureSet picture, presentation;
    uint8_t data[104] = {};
};

// ---- Channels

enum ChannelKind : uint32_t { sound_channel = 0, picture_channel = 1, presentation_channel = 2 };
enum ChannelDirection : uint32_t { channel_receives = 0, channel_sends = 1, channel_does_both = 2 };

struct ChannelAddress {
    uint32_t version = 0;  // 4 or 6
    // The address as text, unlike the bytes of StackAddress. The 44 places hold the 39 characters
    // of an IPv6 address written in full, and its NUL.
    char text[44] = {};
    uint16_t rtp_port = 0;
    uint16_t rtcp_port = 0;
};
static_assert(sizeof(ChannelAddress) == 52);

struct PictureDecoder {
    uint32_t codec = 0;
    uint16_t payload_type = 0;
    uint16_t profile = 0;
    uint16_t level = 0;
    uint32_t width = 0, height = 0, frame_rate = 0;
};
static_assert(sizeof(PictureDecoder) == 24);

struct Channel {
    uint32_t kind = sound_channel;          // ChannelKind
    uint32_t direction = channel_receives;  // ChannelDirection
    uint32_t is_used = 0;
    uint32_t is_encrypted = 0;
    uint32_t uses_srtp = 0;
    uint32_t bandwidth = 0;
    uint32_t reserved[3] = {};
    uint32_t packet_time = 0;  // of sound, ms
    // `kind` has to be read first: 0 is H.264 for pictures, but for sound the number comes from
    // another list.
    uint32_t codec = 0;        // of sound as clients number it; of pictures 0 H.264, 1 H.263
    uint32_t payload_type = 0;
    uint32_t event_payload_type = 0;  // of digits
    uint8_t h264_profile = 0;
    uint16_t h264_level = 0;
    uint32_t width = 0, height = 0;
    uint32_t min_rate = 0, max_rate = 0;
    uint32_t frame_rate = 0, min_frame_rate = 0;
    uint32_t reserved2[4] = {};
    // Two records of 52 bytes, `remote` first: `local` lies at 148 and `decoders` at 200.
    ChannelAddress remote, local;
    PictureDecoder decoders[18];
    // How many of the 18 places in `decoders` are filled.
    uint16_t decoder_count = 0;
    uint8_t reserved3[126] = {};
    uint16_t max_fs = 0;
    uint8_t reserved4[194] = {};
};
// The size alone wouldn't show a member that moved into a gap or changed places with another, so
// some offsets are held as well.
static_assert(sizeof(Channel) == 956 && offsetof(Channel, payload_type) == 44 &&
              offsetof(Channel, h264_profile) == 52 && offsetof(Channel, width) == 56 &&
              offsetof(Channel, remote) == 96 && offsetof(Channel, decoders) == 200 &&
              offsetof(Channel, decoder_count) == 632 && offsetof(Channel, max_fs) == 760);

}  // namespace zan::h323
