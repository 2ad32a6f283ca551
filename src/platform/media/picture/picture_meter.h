// How many pictures go and come on a stream, and what its line makes of them. Any thread may ask.
#pragma once

#include <mutex>
#include <optional>

#include "platform/media/media_figures.h"
#include "platform/media/picture/picture.h"
#include "platform/media/rtp/rtp_stream.h"

namespace zan::media {

// In percent, one way each; nothing when no packet told anything.
struct LineLoss {
    std::optional<double> here{};
    std::optional<double> there{};  // as the far end reports it
};

class PictureMeter {
public:
    // Once a second. `sent` and `seen`: pictures since the beginning.
    void measure(const StreamCounters& now, uint32_t sent, uint32_t seen);

    // Since the second before.
    double loss_here() const { return loss_here_; }
    // Since the far end's last report, once for each.
    std::optional<double> take_loss_there() { return std::exchange(loss_there_, std::nullopt); }
    // Since the last call.
    LineLoss take_loss(const StreamCounters& now);

    uint32_t sent_rate() const;  // kbit/s
    VideoRealTime sent(const StreamCounters& now, PictureSize size) const;
    VideoRealTime received(const StreamCounters& now, PictureSize size) const;

private:
    struct Figures {
        uint64_t bytes = 0;
        uint32_t pictures = 0;
        uint32_t bit_rate = 0;  // kbit/s
        uint32_t frame_rate = 0;

        void count(uint64_t bytes_now, uint32_t pictures_now, double seconds);
    };

    mutable std::mutex mutex_;
    Figures sent_, received_;
    StreamCounters loss_from_, loss_next_;  // some seconds ago, of those in which anything came
    uint32_t seconds_ = 0;

    // Of the thread that measures
    std::chrono::nanoseconds measured_at_{0}, heard_at_{0};
    StreamCounters heard_, taken_, second_ago_;  // when the far end reported, when somebody took the loss ...
    double loss_here_ = 0;
    std::optional<double> loss_there_;
};

}  // namespace zan::media
