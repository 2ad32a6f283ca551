// Between the engine's rate and that of a codec or file; one object a stream, since it remembers the last samples. When
// one of the two rates changes, it begins anew.
#pragma once

#include <speex/speex_resampler.h>

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace zan::media {

class Resampler {
public:
    void append(std::span<const int16_t> samples, uint32_t from, uint32_t to, std::vector<int16_t>& out) {
        if (from == to) {
            out.insert(out.end(), samples.begin(), samples.end());
            return;
        }
        if (from != from_ || to != to_) state_.reset(speex_resampler_init(1, from, to, quality, nullptr));
        from_ = from;
        to_ = to;
        const size_t before = out.size();
        out.resize(before + samples.size() * to / from + 16);
        auto read = static_cast<spx_uint32_t>(samples.size());
        auto written = static_cast<spx_uint32_t>(out.size() - before);
        speex_resampler_process_int(state_.get(), 0, samples.data(), &read, &out[before], &written);
        out.resize(before + written);
    }

private:
    static constexpr int quality = 3;
    struct Free {
        void operator()(SpeexResamplerState* state) const { speex_resampler_destroy(state); }
    };
    uint32_t from_ = 0, to_ = 0;
    std::unique_ptr<SpeexResamplerState, Free> state_;
};

}  // namespace zan::media
