// The sound codecs that run here; capabilities offered in calls come from this list and from nowhere else.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "platform/media/channel_record.h"

namespace zan::media {

struct CodecFacts {
    AudioCodec number;
    const char* name;
    uint32_t bit_rate;     // kbit/s, usual
    uint32_t sample_rate;  // of the sound it takes and gives
    uint32_t clock_rate;   // of its RTP timestamps; not always the same
    // How far it spoils speech by itself, and how well it bears lost packets (ITU-T G.113)
    double impairment;
    double robustness;
};

std::span<const CodecFacts> codecs();
const CodecFacts* find_codec(uint32_t number);

class Encoder {
public:
    virtual ~Encoder() = default;
    // Answers the length of the payload, 0 when nothing needs to be sent.
    virtual size_t encode(std::span<const int16_t> samples, std::span<uint8_t> payload) = 0;
};

class Decoder {
public:
    virtual ~Decoder() = default;
    virtual void decode(std::span<const uint8_t> payload, std::vector<int16_t>& out) = 0;
    // Fills the place of a lost packet; the one behind it may be known already.
    virtual void conceal(size_t samples, std::span<const uint8_t> behind, std::vector<int16_t>& out) = 0;
};

std::unique_ptr<Encoder> make_encoder(const AudioParams& params);
std::unique_ptr<Decoder> make_decoder(uint32_t codec);

}  // namespace zan::media
