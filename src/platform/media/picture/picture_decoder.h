// Decodes the far end's pictures, and notices when one is broken: all that follow build on it.
#pragma once

#include <span>

#include "platform/media/picture/picture.h"

namespace zan::media {

class PictureDecoder {
public:
    virtual ~PictureDecoder() = default;

    struct Outcome {
        uint32_t shown = 0;  // pictures that came out
        bool is_damaged = false;
    };
    // What can be seen goes to `taker` before it returns, and bears the time that `coded` came with.
    virtual Outcome decode(std::span<const uint8_t> coded, std::chrono::nanoseconds time,
                           const PictureTaker& taker) = 0;
};

}  // namespace zan::media
