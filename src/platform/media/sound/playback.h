// A sound file on the loudspeaker: a tone, the ring, a prompt or what the client likes to play.
#pragma once

#include <memory>
#include <mutex>
#include <vector>

#include "platform/media/sound/frame.h"

namespace zan::media {

class Playback {
public:
    Playback(uint32_t handle, uint32_t loops, float gain) : handle_(handle), loops_(loops), gain_(gain) {}

    uint32_t handle() const { return handle_; }

    // The file is read while the engine goes on; until then there is silence. An empty one has ended.
    void set_sound(std::vector<int16_t> samples) {
        const std::lock_guard lock(mutex_);
        samples_ = std::move(samples);
        is_loaded_ = true;
    }

    // False: it has ended.
    bool next(Frame& frame) {
        frame = {};
        const std::lock_guard lock(mutex_);
        if (!is_loaded_) return true;
        for (size_t filled = 0; filled < frame_samples;) {
            if (position_ == samples_.size()) {
                if (samples_.empty() || (loops_ != 0 && ++played_ >= loops_)) return filled > 0;
                position_ = 0;
            }
            const size_t count = std::min(frame_samples - filled, samples_.size() - position_);
            std::copy_n(samples_.begin() + static_cast<ptrdiff_t>(position_), count,
                        frame.begin() + static_cast<ptrdiff_t>(filled));
            filled += count;
            position_ += count;
        }
        scale(frame, gain_);
        return true;
    }

private:
    const uint32_t handle_;
    const uint32_t loops_;  // 0: for ever
    const float gain_;
    std::mutex mutex_;
    std::vector<int16_t> samples_;
    bool is_loaded_ = false;
    size_t position_ = 0;
    uint32_t played_ = 0;
};

}  // namespace zan::media
