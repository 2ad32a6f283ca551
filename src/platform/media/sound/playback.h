// A sound file on the loudspeaker: a tone, the ring, a prompt or what the client likes to play.
#pragma once

#include <deque>
#include <mutex>
#include <optional>
#include <span>

#include "platform/media/sound/frame.h"

namespace zan::media {

class Playback {
public:
    Playback(uint32_t handle, uint32_t loops, float gain) : handle_(handle), loops_(loops), gain_(gain) {}

    uint32_t handle() const { return handle_; }

    // It is heard while the rest of its file is still read, at the rate of the frames that are asked for. Answers how
    // much there is by now.
    size_t add(std::span<const int16_t> samples) {
        const std::lock_guard lock(mutex_);
        samples_.insert(samples_.end(), samples.begin(), samples.end());
        return samples_.size();
    }
    void complete() {
        const std::lock_guard lock(mutex_);
        is_complete_ = true;
    }

    // In place of the loudspeaker's: a ring is heard while voices are turned down.
    void set_own_gain(float gain) {
        const std::lock_guard lock(mutex_);
        own_gain_ = gain;
    }
    bool has_own_gain() const {
        const std::lock_guard lock(mutex_);
        return own_gain_.has_value();
    }

    // False: it has ended.
    bool next(Frame& frame) {
        std::ranges::fill(frame, int16_t{0});
        const std::lock_guard lock(mutex_);
        for (size_t filled = 0; filled < frame.size();) {
            if (position_ == samples_.size()) {
                if (!is_complete_) break;
                if (samples_.empty() || (loops_ != 0 && ++played_ >= loops_)) {
                    if (filled == 0) return false;
                    break;
                }
                position_ = 0;
            }
            const size_t count = std::min(frame.size() - filled, samples_.size() - position_);
            std::copy_n(samples_.begin() + static_cast<ptrdiff_t>(position_), count, frame.begin() + filled);
            filled += count;
            position_ += count;
        }
        scale(frame, gain_ * own_gain_.value_or(1));
        return true;
    }

private:
    const uint32_t handle_;
    const uint32_t loops_;  // 0: for ever
    const float gain_;
    mutable std::mutex mutex_;
    std::optional<float> own_gain_;
    std::deque<int16_t> samples_;  // grows without being moved: the beat never waits for that
    bool is_complete_ = false;
    size_t position_ = 0;
    uint32_t played_ = 0;
};

}  // namespace zan::media
