// How well a call sounds, judged once a second from what was lost, late and delayed.
#pragma once

#include <chrono>

#include "platform/media/media_figures.h"
#include "platform/media/rtp/rtp_stream.h"
#include "platform/media/sound/codecs.h"

namespace zan::media {

// Mean opinion score after ITU-T G.107: 1 bad to 4.4 as good as a telephone gets.
double opinion_score(const CodecFacts& codec, double loss_percent, double delay_ms);

struct QualityLimits {
    double mos = 0, loss = 0, jitter = 0, delay = 0;  // 0: no limit; beyond them a second counts as abnormal
};

class Quality {
public:
    struct Sample {
        StreamCounters counters;
        uint32_t late = 0;     // came too late to be played
        uint32_t dropped = 0;  // left out to catch up
    };

    void second(const Sample& sample, const CodecFacts* sending, const CodecFacts* receiving,
                const QualityLimits& limits);

    StreamFigures send() const { return send_; }
    StreamFigures receive() const { return receive_; }
    const QosFigures& sums() const { return sums_; }
    double mos() const { return mos_; }  // of the last second

    QosFigures means() const;
    uint32_t loss_since_asked();  // percent

private:
    Sample last_;
    StreamFigures send_, receive_;
    QosFigures sums_;
    double mos_ = 0;
    uint32_t asked_expected_ = 0, asked_missing_ = 0;
};

}  // namespace zan::media
