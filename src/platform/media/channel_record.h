// One direction of one stream as it was negotiated: filled by the signalling side, completed by call control, run by
// the media engine. Plain values: copy it, compare it with ==.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "common/stream_offer.h"

namespace zan::media {

inline constexpr const Codec* usual_sound = &codec_named("G711U");
inline constexpr const Codec* usual_picture = &codec_named("H264");

enum Direction : uint32_t { receive = 0, send = 1, send_receive = 2 };

enum AddressFamily : uint32_t { no_address = 0, ipv4 = 2, ipv6 = 23 };

struct MediaAddress {
    uint32_t family = no_address;
    std::array<char, 44> address{};  // text, ends with NUL
    uint16_t rtp_port = 0;
    uint16_t rtcp_port = 0;  // 0: the port after rtp_port

    bool operator==(const MediaAddress&) const = default;
};

struct AudioParams {
    const Codec* codec = usual_sound;
    uint32_t payload_type = 0;
    uint32_t packet_time = 20;                  // ms a packet: 10, 20, 30, 40 or 60
    uint32_t most_bit_rate = 0;                 // bit/s that the far end takes of Opus, 0: it doesn't say
    uint32_t telephone_event_payload_type = 0;  // 0: none agreed, digits go out as tones
    uint32_t telephone_event_clock = 8000;      // Hz
    uint32_t pause_payload_type = 0;            // 0: pauses are sent like speech
    uint32_t copies_payload_type = 0;           // 0: no packet repeats others
    uint32_t copies = 0;                        // in each packet
    uint32_t heard_rate = 48000;  // Hz of the sound that the far end plays: what lies above isn't worth sending
    bool opus_fec = false;
    bool constant_bit_rate = false;
    MediaAddress remote_address{};
    MediaAddress local_address{};

    bool operator==(const AudioParams&) const = default;
};

struct DecodePayload {
    const Codec* codec = usual_picture;
    uint16_t payload_type = 0;
    uint16_t profile = 0;
    uint16_t level = 0;
    uint32_t frame_width = 0;
    uint32_t frame_height = 0;
    uint32_t frame_rate = 0;
    uint16_t resent_payload_type = 0;  // of packets that are sent again, 0: they come as they were

    bool operator==(const DecodePayload&) const = default;
};

struct ResolutionStep {
    uint32_t frame_width = 0;
    uint32_t frame_height = 0;
    uint32_t frame_rate = 0;
    uint32_t min_frame_rate = 0;
    uint32_t max_bit_rate = 0;
    uint32_t min_bit_rate = 0;

    bool operator==(const ResolutionStep&) const = default;
};

constexpr size_t most_pictures = 7;

enum StreamSource : uint32_t { ordinary_source = 1, presented_by_device = 3 };

struct VideoParams {
    uint32_t video_stream_src_type = ordinary_source;
    const Codec* codec = usual_picture;
    uint32_t payload_type = 0;
    uint32_t resent_payload_type = 0;  // of packets that are sent again, 0: as they were
    CorrectionTypes corrections{};
    bool is_video_preview = false;
    uint8_t h264profile = 0;
    uint16_t h264level = 0;  // level_idc
    uint32_t frame_width = 0;
    uint32_t frame_height = 0;
    bool has_custom_sizes = false;  // of H.263: not only the five that have names
    uint32_t min_data_rate = 0;     // kbit/s
    uint32_t max_data_rate = 0;
    uint32_t frame_rate = 0;
    uint32_t min_frame_rate = 0;
    bool rtcp_fir = false;  // the two ways of asking for a key frame
    bool rtcp_pli = false;
    bool knows_requests = false;  // the far end asks for key frames, maybe in a way that wasn't agreed on
    bool rtcp_nack = true;        // it sends packets again that are asked for
    MediaAddress remote_address{};
    MediaAddress local_address{};
    std::array<DecodePayload, 18> decode_payload_type{};
    uint16_t payload_type_number = 0;
    uint32_t adj_number = 0;
    std::array<ResolutionStep, 4> resolution_adj{};
    uint32_t packet_mode = 0;
    uint32_t custom_max_fs = 0;
    uint16_t max_fs = 0;      // macroblocks
    uint32_t block_rate = 0;  // so many macroblocks a second the far end decodes, 0: it doesn't say
    bool sender_presentation = false;
    // Of several pictures in one stream; none: there is one, whoever sends it. Ours are the same in several sizes.
    std::array<uint32_t, most_pictures> sources{};
    uint32_t source_count = 0;
    bool rtcp_remb = false;              // it is told what the line bears
    uint32_t fir_response_interval = 0;  // ms, at least, between two whole pictures that are asked for
    uint32_t slice_size = 0;             // bytes of a picture that stand by themselves, 0: as it comes
    // What a decoder must know before the first picture: some far ends say it in the signalling only.
    std::vector<uint8_t> decoder_setup{};

    bool operator==(const VideoParams&) const = default;
};

struct ChannelRecord {
    MediaType media_type = audio;
    Direction direction = receive;
    bool encrypted = false;
    bool srtp_encrypted = false;
    uint32_t bandwidth = 0;       // kbit/s
    bool is_unannounced = false;  // slides may come in it, but nobody says when
    uint32_t encrypt_bandwidth = 0;
    uint32_t as_bandwidth = 0;     // the peer's limit, 0 none
    AudioParams audio_parameters;  // for audio
    VideoParams video_parameters;  // for both kinds of video

    bool operator==(const ChannelRecord&) const = default;
};

// The key of one direction: the peer's for receive, our own for send.
enum CryptoType : uint32_t { no_crypto = 0, h235 = 1, srtp = 2 };

enum CryptoSuite : uint32_t {
    aes_cm_128_hmac_sha1_80 = 0,
    aes_cm_128_hmac_sha1_32 = 1,
    aes_256_cm_hmac_sha1_80 = 2,
    aes_256_cm_hmac_sha1_32 = 3,
};

struct CryptoRecord {
    uint32_t crypto_type = no_crypto;
    uint32_t suite = aes_cm_128_hmac_sha1_80;
    uint32_t key_length = 0;  // bytes of key and salt together: 30, or 46 for the 256-bit suites
    std::array<uint8_t, 64> key{};
    uint32_t mki_length = 0;  // 0: packets carry no key index
    std::array<uint8_t, 16> mki{};

    bool operator==(const CryptoRecord&) const = default;
};

}  // namespace zan::media
