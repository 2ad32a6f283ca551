/*
 * Encodes and decodes the sound of calls. `make_encoder` and `make_decoder` look a codec up in one
 * table and call the maker it names there; a codec that isn't in it gives nothing. Coders carry
 * state from packet to packet, so each stream needs its own. The G.711 and G.722 decoders show
 * what they decode to a Concealer, which fills the gaps, while Opus fills its own.
 */
#include "platform/media/sound/coders.h"

#include <opus/opus.h>

#include <algorithm>

#include "platform/media/sound/concealer.h"
#include "platform/media/sound/g711.h"
#include "platform/media/sound/g722.h"

namespace zan::media {

namespace {

// One class for both laws, which differ only in the function given. Each sample becomes one byte,
// so 20 ms are 160 bytes; samples that don't fit into the payload are left out.
template <uint8_t (*to_byte)(int16_t)>
class G711Encoder : public Encoder {
    size_t encode(std::span<const int16_t> samples, std::span<uint8_t> payload) override {
        const size_t count = std::min(samples.size(), payload.size());
        for (size_t i = 0; i < count; ++i) payload[i] = to_byte(samples[i]);
        return count;
    }
};

template <int16_t (*to_sample)(uint8_t)>
class G711Decoder : public Decoder {
    void decode(std::span<const uint8_t> payload, std::vector<int16_t>& out) override {
        const size_t before = out.size();
        for (const uint8_t byte : payload) out.push_back(to_sample(byte));
        // `out` may hold earlier sound already; the concealer is to hear only what this packet
        // added.
        concealer_.heard(std::span(out).subspan(before));
    }
    void conceal(size_t samples, std::span<const uint8_t>, std::vector<int16_t>& out) override {
        concealer_.fill(samples, out);
    }
    Concealer concealer_{8000};
};

class G722Encoder : public Encoder {
    size_t encode(std::span<const int16_t> samples, std::span<uint8_t> payload) override {
        // Each byte holds two samples: 320 of them, 20 ms at 16000 Hz, become 160 bytes. A single
        // last sample is left out.
        const size_t count = samples.size() / 2;
        // Given up before the first sample is encoded, so that `voice_` doesn't move on for a
        // packet that is never sent.
        if (payload.size() < count) return 0;
        for (size_t i = 0; i < count; ++i) payload[i] = voice_.encode(samples[2 * i], samples[2 * i + 1]);
        return count;
    }
    G722Voice voice_;
};

class G722Decoder : public Decoder {
    void decode(std::span<const uint8_t> payload, std::vector<int16_t>& out) override {
        const size_t before = out.size();
        for (const uint8_t byte : payload) {
            // `ear_` adapts with every byte, so packets have to come in the order in which they
            // were encoded.
            const auto [first, second] = ear_.decode(byte);
            out.insert(out.end(), {first, second});
        }
        concealer_.heard(std::span(out).subspan(before));
    }
    void conceal(size_t samples, std::span<const uint8_t>, std::vector<int16_t>& out) override {
        concealer_.fill(samples, out);
    }
    G722Ear ear_;
    Concealer concealer_{16000};
};

// All of the sound that a telephone plays which takes so many samples a second.
opus_int32 opus_bandwidth(uint32_t rate) {
    // The upper ends belong to the lower band: 16000 is still wideband, 16001 is superwideband.
    return rate <= 8000    ? OPUS_BANDWIDTH_NARROWBAND
           : rate <= 12000 ? OPUS_BANDWIDTH_MEDIUMBAND
           : rate <= 16000 ? OPUS_BANDWIDTH_WIDEBAND
           : rate <= 24000 ? OPUS_BANDWIDTH_SUPERWIDEBAND
                           : OPUS_BANDWIDTH_FULLBAND;
}

class OpusVoiceEncoder : public Encoder {
public:
    OpusVoiceEncoder(const AudioParams& params, uint32_t rate) {
        int error = 0;
        state_ = opus_encoder_create(static_cast<opus_int32>(rate), 1, OPUS_APPLICATION_VOIP, &error);
        // Without a state the object still exists: `encode` then answers 0 and `expect_loss` does
        // nothing.
        if (!state_) return;
        // Limited by what the far end plays, not by the rate that goes in: no bits are spent on
        // tones nobody would hear.
        opus_encoder_ctl(state_, OPUS_SET_MAX_BANDWIDTH(opus_bandwidth(params.heard_rate)));
        opus_encoder_ctl(state_, OPUS_SET_BITRATE(static_cast<opus_int32>(bit_rate(params, rate))));
        opus_encoder_ctl(state_, OPUS_SET_COMPLEXITY(5));
        opus_encoder_ctl(state_, OPUS_SET_VBR(params.constant_bit_rate ? 0 : 1));
        makes_up_for_loss_ = params.opus_fec;
        opus_encoder_ctl(state_, OPUS_SET_INBAND_FEC(makes_up_for_loss_ ? 1 : 0));
        // Has to follow `makes_up_for_loss_`, without which it does nothing. The 0 is raised to
        // the least value, 10 percent.
        expect_loss(0);
    }
    ~OpusVoiceEncoder() override { opus_encoder_destroy(state_); }

    // Also on a line that was good until now the first lost packet must be in the next one.
    void expect_loss(double percent) override {
        constexpr double least = 10, most = 50;
        // A loss of 3 percent counts as 10 and one of 70 as 50. Opus adds copies of earlier sound
        // only when it expects loss.
        const auto expected = static_cast<opus_int32>(std::clamp(percent, least, most));
        if (state_ && makes_up_for_loss_) opus_encoder_ctl(state_, OPUS_SET_PACKET_LOSS_PERC(expected));
    }

private:
    // With less the highest tones become a hiss. What makes up for lost packets has to fit in, too.
    static uint32_t bit_rate(const AudioParams& params, uint32_t rate) {
        constexpr uint32_t least = 6000;
        // At 48000 Hz for a far end that plays 16000, 32000 bit/s are wanted. A limit of 20000
        // brings that down to 20000, a limit of 4000 only to 6000; 0 means no limit.
        const uint32_t width = std::min(rate, params.heard_rate);
        const uint32_t wanted = width <= 16000 ? 32000 : width <= 24000 ? 48000 : params.opus_fec ? 80000 : 64000;
        return params.most_bit_rate ? std::max(std::min(wanted, params.most_bit_rate), least) : wanted;
    }
    size_t encode(std::span<const int16_t> samples, std::span<uint8_t> payload) override {
        if (!state_) return 0;
        const int length = opus_encode(state_, samples.data(), static_cast<int>(samples.size()), payload.data(),
                                       static_cast<opus_int32>(payload.size()));
        // Errors of Opus are negative and end as 0 here, too. Among others, it refuses a number of
        // samples that isn't one of its frame lengths.
        return length > 2 ? static_cast<size_t>(length) : 0;  // up to two bytes mean that nobody speaks
    }
    OpusEncoder* state_ = nullptr;
    bool makes_up_for_loss_ = false;
};

class OpusVoiceDecoder : public Decoder {
public:
    // No Opus packet holds more than 120 ms, which are 5760 samples at 48000 Hz. `decode` makes
    // room for that much, as the length isn't known beforehand.
    explicit OpusVoiceDecoder(uint32_t rate) : longest_(rate * 120 / 1000) {
        int error = 0;
        state_ = opus_decoder_create(static_cast<opus_int32>(rate), 1, &error);
    }
    ~OpusVoiceDecoder() override { opus_decoder_destroy(state_); }

private:
    void decode(std::span<const uint8_t> payload, std::vector<int16_t>& out) override {
        run(payload, longest_, 0, out);
    }
    void conceal(size_t samples, std::span<const uint8_t> behind, std::vector<int16_t>& out) override {
        // With the packet behind at hand, Opus takes the copy of the lost sound from it. Without
        // one it gets no data at all and goes on from what it decoded last. `samples` must be the
        // length of the gap, since that much is made up.
        run(behind, samples, behind.empty() ? 0 : 1, out);
    }
    void run(std::span<const uint8_t> payload, size_t samples, int use_copy, std::vector<int16_t>& out) {
        if (!state_) return;
        const size_t before = out.size();
        out.resize(before + samples);
        const int count =
            opus_decode(state_, payload.empty() ? nullptr : payload.data(), static_cast<opus_int32>(payload.size()),
                        &out[before], static_cast<int>(samples), use_copy);
        // Cuts the room down to what really came. After an error `out` is as long as before.
        out.resize(before + static_cast<size_t>(std::max(count, 0)));
    }
    const size_t longest_;
    OpusDecoder* state_ = nullptr;
};

struct Coder {
    const Codec* codec;
    std::unique_ptr<Encoder> (*encoder)(const AudioParams&, uint32_t rate);
    std::unique_ptr<Decoder> (*decoder)(uint32_t rate);
};

template <typename Type>
std::unique_ptr<Encoder> encoder(const AudioParams& params, uint32_t rate) {
    // Lets coders with and without parameters share one signature, so the table can hold them side
    // by side. Those without ignore the rate: G.711 and G.722 have a fixed one.
    if constexpr (std::is_constructible_v<Type, const AudioParams&, uint32_t>)
        return std::make_unique<Type>(params, rate);
    else
        return std::make_unique<Type>();
}

template <typename Type>
std::unique_ptr<Decoder> decoder(uint32_t rate) {
    if constexpr (std::is_constructible_v<Type, uint32_t>)
        return std::make_unique<Type>(rate);
    else
        return std::make_unique<Type>();
}

// The one place to add a codec: `has_coder` and `runnable_codecs` read it as well, and the latter
// keeps this order.
constexpr Coder coders[] = {
    {&codec_named("G711U"), encoder<G711Encoder<to_ulaw>>, decoder<G711Decoder<from_ulaw>>},
    {&codec_named("G711A"), encoder<G711Encoder<to_alaw>>, decoder<G711Decoder<from_alaw>>},
    {&codec_named("G722_64K"), encoder<G722Encoder>, decoder<G722Decoder>},
    {&codec_named("OPUS"), encoder<OpusVoiceEncoder>, decoder<OpusVoiceDecoder>},
};

const Coder* coder_of(const Codec* codec) {
    // Compares addresses, not names: a copy of a Codec isn't found, and neither is a null pointer.
    const Coder* found = std::ranges::find(coders, codec, &Coder::codec);
    return found == std::end(coders) ? nullptr : found;
}

}  // namespace

std::unique_ptr<Encoder> make_encoder(const AudioParams& params, uint32_t rate) {
    const Coder* coder = coder_of(params.codec);
    return coder ? coder->encoder(params, rate) : nullptr;
}

std::unique_ptr<Decoder> make_decoder(const Codec& codec, uint32_t rate) {
    const Coder* coder = coder_of(&codec);
    return coder ? coder->decoder(rate) : nullptr;
}

bool has_coder(const Codec& codec) { return coder_of(&codec) != nullptr; }

std::vector<const Codec*> runnable_codecs() {
    std::vector<const Codec*> codecs;
    for (const Coder& coder : coders) codecs.push_back(coder.codec);
    return codecs;
}

}  // namespace zan::media
