// How large a window of the client is now. The display that knows it may take its time, or be another's for a while.
#pragma once

#include <cstdint>

#include "platform/media/picture/picture.h"
#include "platform/media/picture/x_display.h"

namespace zan::media {

class WindowSize {
public:
    explicit WindowSize(uint32_t window) : window_(window) {}

    PictureSize now() const;  // nothing once the window is gone

private:
    const uint32_t window_;
    const XDisplay display_;
};

}  // namespace zan::media
