// A picture in a window that the client made. The client may move, cover or destroy it at any time.
#pragma once

#include <memory>
#include <string>

#include "platform/media/picture/picture.h"
#include "platform/media/picture/pipeline.h"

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

    // Quick: the picture is drawn on a thread of the window's own.
    void show(const Picture& picture);

private:
    struct Unref {
        void operator()(GstElement* element) const { gst_object_unref(element); }
    };
    static constexpr uint32_t pictures_between_looks = 10;

    explicit Window(const Look& look) : look_(look) {}
    void crop();

    const Look look_;
    std::unique_ptr<Pipeline> pipeline_;
    std::unique_ptr<GstElement, Unref> sink_;
    uint32_t shown_ = 0;
    int width_ = 0, height_ = 0;
};

}  // namespace zan::media
