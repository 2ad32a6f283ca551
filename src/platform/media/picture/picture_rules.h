// What holds for the pictures of all calls.
#pragma once

#include <cstdint>
#include <optional>

#include "platform/media/picture/line_adaptation.h"
#include "platform/media/picture/line_correction.h"

namespace zan::media {

struct PictureRules {
    std::optional<uint32_t> key_frame_gap{};  // seconds; else it depends on the far end
    uint32_t patience = 0;                    // ms that a missing packet is waited for, 0: as long as it takes
    uint32_t largest_packet = 0;              // bytes, 0: what fits everywhere
    // Key frames are also asked for there, as some far ends want it, though RTCP was agreed on.
    bool asks_in_signalling = false;
    bool is_filled = false;  // what is sent, as a PictureForm says it
    Adapts adapts{};
    CorrectionRules corrections{};
};

}  // namespace zan::media
