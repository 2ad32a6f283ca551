// Whether somebody talks: from the first loud moments until a pause that is longer than those between words.
#pragma once

#include "platform/media/sound/frame.h"

namespace zan::media {

class TalkDetector {
public:
    // True when it has changed with this frame.
    bool hear(const Frame& frame) {
        constexpr uint16_t voice = 30;  // of 100; quiet rooms lie below
        constexpr int beats_to_begin = 3, beats_to_end = 40;
        const bool is_loud = loudness(frame) > voice;
        against_ = is_loud == talks_ ? 0 : against_ + 1;
        if (against_ < (talks_ ? beats_to_end : beats_to_begin)) return false;
        against_ = 0;
        talks_ = !talks_;
        return true;
    }
    bool talks() const { return talks_; }

private:
    bool talks_ = false;
    int against_ = 0;  // beats in a row that say otherwise
};

}  // namespace zan::media
