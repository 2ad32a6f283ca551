// How large a window of the client is now. The display that knows it may take its time, or be another's for a while.
#pragma once

#include <cstdint>

#include "platform/media/picture/picture.h"

namespace zan::media {

class WindowSize {
public:
    explicit WindowSize(uint32_t window);
    ~WindowSize();
    WindowSize(const WindowSize&) = delete;
    WindowSize& operator=(const WindowSize&) = delete;

    PictureSize now() const;  // nothing once the window is gone

private:
    const uint32_t window_;
    void* const library_;
    void* display_ = nullptr;
};

}  // namespace zan::media
