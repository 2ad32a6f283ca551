// How large a window of the client is now. The display that knows it may take its time, or be another's for a while.
#pragma once

#include <cstdint>

#include "platform/media/picture/picture.h"
#include "platform/media/picture/x_display.h"

namespace zan::media {

struct WindowForm {
    PictureSize size;  // nothing once the window is gone
    unsigned depth = 0;
};
WindowForm form_of(uint32_t window, const XDisplay& display);

class WindowSize {
public:
    explicit WindowSize(uint32_t window) : window_(window) {}

    PictureSize now() const { return form_of(window_, display_).size; }

private:
    const uint32_t window_;
    const XDisplay display_;
};

}  // namespace zan::media
