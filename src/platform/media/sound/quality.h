// How well a call sounds, judged once a second from what was lost, late and delayed.
#pragma once

#include <chrono>

#include "platform/media/media_figures.h"
#include "platform/media/rtp/rtp_stream.h"

namespace zan::media {

// Mean opinion score after ITU-T G.107: 1 bad to 4.4 as good as a telephone gets.
double opinion_score(const Codec& codec, double loss_percent, double delay_ms);

struct QualityLimits {
    double mos = 0, loss = 0, jitter = 0, delay = 0;  // 0: no limit; beyond them a second counts as abnormal
};

class Quality {
public:
    struct Sample {
        StreamCounters counters;
        uint32_t late = 0;     // came too late to be played
        uint32_t dropped = 0;  // left out to catch up
        std::chrono::milliseconds at{0};
    };

    // Once a second while the call runs. False: nothing came, there was nothing to judge.
    bool second(const Sample& now, const Codec* sending, const Codec* receiving, const QualityLimits& limits);

    StreamFigures send(const Sample& now) const;
    StreamFigures receive(const Sample& now) const;
    QosFigures means() const;
    // Of all that came since the last question, so that a client hears of every bad second.
    double mos_since_asked();
    uint32_t loss_since_asked();  // percent
    QosFigures means_since_asked();

private:
    Sample last_;
    // Bit rates are taken over two to four seconds, so that they don't jump with single packets.
    Sample rate_from_, rate_next_;
    // Losses are those of the last seconds in which anything came.
    Sample loss_from_, loss_next_;
    QosFigures sums_, asked_sums_;
    double unasked_mos_ = 0;  // the sum of so many seconds
    uint32_t unasked_seconds_ = 0;
    uint32_t asked_expected_ = 0, asked_missing_ = 0;
};

}  // namespace zan::media
