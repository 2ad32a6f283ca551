// What a presentation shows: a device that presents over the air, pictures that the client draws, or the user's screen.
#pragma once

#include "platform/media/picture/capture.h"

namespace zan::media {

class SharedScreen : public Capture {
public:
    explicit SharedScreen(Worker& worker);
    ~SharedScreen() override { close(); }

    // Null: the client draws nothing.
    void draw_with(Pipeline::Painter painter);
    // Shows the pictures of a device instead, as they come.
    void follow_device(bool on);
    void pass_on(const Picture& picture);
    // Without a display there may be nothing to show. One that stands still takes a second.
    bool is_there() const;

private:
    Elements elements_for(const Wish& wish) override;
    bool shows_screen() const;  // or what stands in for it

    const std::string stand_in_;
    std::atomic<Pipeline::Painter> painter_{nullptr};
    std::atomic<bool> follows_device_{false};
    std::atomic<bool> is_hidden_{false}, only_measures_{false};  // the screen; the painter
};

}  // namespace zan::media
