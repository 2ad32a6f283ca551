// What pictures may take of the line. Whatever is heard of it comes together here, and nobody else decides.
#pragma once

#include "platform/media/picture/line_adaptation.h"
#include "platform/media/picture/line_correction.h"
#include "platform/media/picture/line_room.h"
#include "platform/media/rtp/rtp_stream.h"

namespace zan::media {

class LineShare {
public:
    struct Amount {
        uint32_t kbits = 0;  // that the line bears: size and frame rate follow it
        uint32_t room = 0;   // kbit/s, beside the voice at the moment
        CorrectionRules::Amounts corrections{};
    };
    // Of what was agreed on, from now on. Another far end has a line of its own.
    Amount take(const VideoParams& agreed, const CorrectionRules& corrections);

    // True once when it is time to take another amount.
    bool has_changed() { return std::exchange(has_changed_, false); }

    void hear_report(const StreamCounters& counters);
    // Of what was sent since the last time, in percent.
    void hear_loss(double loss, const StreamCounters& counters);
    // The far end's own estimate of what gets through, in kbit/s.
    void hear_estimate(uint32_t kbits);
    // The far end gets a whole picture, since it has asked for one.
    void hear_wish(std::chrono::milliseconds now);
    // Once a second, with what was sent in it (kbit/s).
    void pass_second(uint32_t sent);

    // Whether reports right behind pictures could show that there is much more room.
    bool may_leap() const { return room_.may_leap() && room_.rate() < adaptation_.rate(); }

private:
    void follow_room();

    LineAdaptation adaptation_;
    LineRoom room_;
    LineCorrection correction_;
    CorrectionRules correction_rules_;
    bool gets_packets_again_ = false, has_changed_ = false;
    uint32_t followed_rate_ = 0;
    std::chrono::nanoseconds answered_report_{0};
    std::chrono::milliseconds heard_wish_at_{0}, asked_since_{0};  // again and again
};

}  // namespace zan::media
