// What is sent of a picture follows the line: less while packets get lost, more again when they arrive.
#pragma once

#include "platform/media/channel_record.h"

namespace zan::media {

// What may change; as CALL_S_CFG_ARS says it.
struct Adapts {
    bool rate = true;
    bool frame_rate = true;
    bool size = false;
};

class LineAdaptation {
public:
    // Begins anew at the agreed rate when another one was agreed on, or another far end: that has a line of its own.
    // True: it is another far end.
    bool agree(uint32_t kbits, uint32_t least, const MediaAddress& far_end = {});

    // How much got lost since the last time, in percent. True: the rate is another now.
    bool hear(double loss);

    // The far end's own estimate of what gets through. True: the rate is another now.
    bool obey(uint32_t kbits);

    // Once a second: an estimate that isn't repeated tells less and less of the line. True: the rate is another now.
    bool forget();

    // `room`: what there is on the line beside the voice.
    uint32_t rate(uint32_t room = ~0U) const;

private:
    uint32_t agreed_ = 0, least_ = 0, rate_ = 0;
    uint32_t carried_ = ~0U;
    uint32_t seconds_since_estimate_ = 0;
    MediaAddress far_end_;
};

// The picture that this rate pays for, of what was agreed on.
VideoParams at_rate(VideoParams video, uint32_t kbits, Adapts adapts);

}  // namespace zan::media
