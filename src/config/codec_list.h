// The codecs an account may offer, in one list for sound and both pictures.
#pragma once

#include <array>
#include <cstdint>

namespace zan {

enum CodecIndex : uint32_t {
    codec_aac_ld = 0,
    codec_g722_48k = 1,
    codec_g722_56k = 2,
    codec_g722_64k = 3,
    codec_g7221 = 4,
    codec_g7222 = 5,
    codec_pcma = 6,
    codec_pcmu = 7,
    codec_g729 = 9,
    codec_ilbc = 11,
    codec_opus = 12,
    codec_telephone_event = 13,
    audio_codec_count = 20,
    codec_video_h264 = 20,
    codec_video_h263 = 21,
    codec_data_h264 = 22,
    codec_data_h263 = 23,
    codec_count = 24,
};

// Which list a codec stands in: the bandwidth decides which one is offered.
enum BandwidthLevel : uint32_t { bandwidth_normal = 0, bandwidth_lower = 1, bandwidth_lowest = 2 };

constexpr uint32_t not_offered = 0xFFFFFFFF;

struct CodecEntry {
    uint32_t enabled = 0;
    uint32_t supported = 0;  // the media engine reported it
    uint8_t payload_type = 0;
    uint8_t rate = 0;                           // kbit/s of G.722, kHz of Opus
    uint32_t mode = 0;                          // iLBC: milliseconds of a frame, 20 or 30
    uint32_t sample_rate = 0;                   // Opus: kHz
    std::array<uint32_t, 3> order = {0, 0, 0};  // by BandwidthLevel; the lowest comes first
};

using CodecList = std::array<CodecEntry, codec_count>;

// How AAC-LD is described to H.323 peers and in SDP.
struct AacSettings {
    uint32_t exists = 1;
    uint32_t profile_level = 24;
    uint32_t format_type = 1;
    uint32_t max_bit_rate = 64;
    uint8_t has_object_type = 1;
    uint8_t object_type = 23;
    uint8_t has_mux_config = 1;
    uint8_t ep_data = 0;
    uint8_t has_stream_mux_config = 1;
    uint32_t stream_mux_config_length = 7;
    std::array<uint8_t, 128> stream_mux_config = {65, 1, 115, 26, 0, 17, 0};
};

// The list of a fresh service.
CodecList default_codecs();

}  // namespace zan
