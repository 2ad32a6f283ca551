// What turns sound into packets and back. Calls offer only codecs that have a coder here.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "platform/media/channel_record.h"

namespace zan::media {

class Encoder {
public:
    virtual ~Encoder() = default;
    // Answers the length of the payload, 0 when nothing needs to be sent.
    virtual size_t encode(std::span<const int16_t> samples, std::span<uint8_t> payload) = 0;
    // Some make up for packets that the line loses, in percent.
    virtual void expect_loss(double) {}
};

class Decoder {
public:
    virtual ~Decoder() = default;
    virtual void decode(std::span<const uint8_t> payload, std::vector<int16_t>& out) = 0;
    // Fills the place of a lost packet; the one behind it may be known already.
    virtual void conceal(size_t samples, std::span<const uint8_t> behind, std::vector<int16_t>& out) = 0;
};

// What a codec takes and gives where sound has this rate: some know one only.
constexpr uint32_t coder_rate(const Codec& codec, uint32_t rate) {
    return codec.sample_rate ? codec.sample_rate : rate;
}

// Null when the codec has no coder here.
std::unique_ptr<Encoder> make_encoder(const AudioParams& params, uint32_t rate);
std::unique_ptr<Decoder> make_decoder(const Codec& codec, uint32_t rate);

bool has_coder(const Codec& codec);
std::vector<const Codec*> runnable_codecs();

}  // namespace zan::media
