// How long the loudspeaker's sound takes until the microphone hears it: seen in how both rise and fall.
#pragma once

#include <array>
#include <chrono>
#include <optional>

#include "platform/media/sound/frame.h"

namespace zan::media {

class EchoDelay {
public:
    // Each beat, in this order.
    void heard(const Frame& frame) { note(heard_, frame); }
    void played(const Frame& frame) {
        note(played_, frame);
        steps_ += 2;
    }

    // Nothing while there is no echo, or none that is sure.
    std::optional<std::chrono::milliseconds> find() const;

private:
    static constexpr std::chrono::milliseconds step{10};
    static constexpr size_t compared = 150, latest = 50, kept = 256;
    using Loudness = std::array<float, kept>;

    void note(Loudness& loudness, const Frame& frame) const;
    double likeness(size_t delay) const;

    Loudness heard_{}, played_{};  // the newest steps, each at its number
    size_t steps_ = 0;
};

}  // namespace zan::media
