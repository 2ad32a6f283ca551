// A window inside the client's, for pictures that can't be drawn in that one: some toolkits make windows through which
// the desktop may shine, and those have another depth than the screen.
#pragma once

#include <cstdint>
#include <memory>

#include "platform/media/picture/picture.h"
#include "platform/media/picture/x_display.h"

namespace zan::media {

class InnerWindow {
public:
    // Nothing where the client's own will do.
    static std::unique_ptr<InnerWindow> in(uint32_t outer);

    uint32_t handle() const { return handle_; }
    void resize(PictureSize size);

private:
    const XDisplay display_;  // takes the window along
    uint32_t handle_ = 0;
};

}  // namespace zan::media
