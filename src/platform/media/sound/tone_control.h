// Raises and lowers bands of the sound, for a microphone or loudspeaker that doesn't treat them all alike.
#pragma once

#include <mutex>
#include <vector>

#include "platform/media/media_settings.h"
#include "platform/media/sound/frame.h"

namespace zan::media {

class ToneControl {
public:
    void set(const Equalizer& equalizer);
    void shape(Frame& frame);

private:
    // A filter of second order; its memory goes on from frame to frame.
    struct Band {
        double b0, b1, b2, a1, a2;
        double before1 = 0, before2 = 0;
    };
    static Band band(double frequency, double gain, double quality, uint32_t rate);
    void make_bands();

    std::mutex mutex_;
    Equalizer equalizer_;
    uint32_t rate_ = usual_rate;
    std::vector<Band> bands_;  // none: the sound stays as it is
};

}  // namespace zan::media
