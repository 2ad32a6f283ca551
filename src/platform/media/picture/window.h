// A picture in a window that the client made. The client may move, cover or destroy it at any time.
#pragma once

#include <gst/video/videooverlay.h>

#include <memory>
#include <optional>
#include <string>

#include "platform/media/picture/inner_window.h"
#include "platform/media/picture/picture.h"
#include "platform/media/picture/pipeline.h"
#include "platform/media/picture/window_size.h"

namespace zan::media {

class Window {
public:
    struct Look {
        uint32_t handle = 0;     // of the X server
        bool is_filled = false;  // the picture's edges may be cut off; else bars show where it doesn't fit
        bool is_mirrored = false;
        uint32_t quarter_turns = 0;
        std::string start_image{};  // a file: shown until pictures come

        bool operator==(const Look&) const = default;
    };

    // Nothing without a display, or when its elements aren't installed.
    static std::unique_ptr<Window> open(const Look& look);

    // Quick: the picture is drawn on a thread of the window's own, which alone waits for the display.
    void show(const Picture& picture) { pipeline_->put(picture.sample()); }

private:
    explicit Window(const Look& look) : inner_(InnerWindow::in(look.handle)), is_filled_(look.is_filled) {}
    void draw_in(uint32_t handle);
    void follow_size(uint32_t handle);
    void fit(GstElement* crop);

    const std::unique_ptr<InnerWindow> inner_;
    const bool is_filled_;
    std::optional<WindowSize> size_;  // where something depends on it
    PictureSize fitted_;
    uint32_t shown_ = 0;
    GstVideoOverlay* canvas_ = nullptr;   // of the pipeline
    std::unique_ptr<Pipeline> pipeline_;  // ends first: its thread uses the others
};

}  // namespace zan::media
