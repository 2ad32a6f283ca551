// What a presentation shows: pictures that the client draws, else the user's screen.
#pragma once

#include "platform/media/picture/picture_source.h"

namespace zan::media {

class SharedScreen : public PictureSource {
public:
    explicit SharedScreen(Worker& worker);

    // Null: the client draws nothing.
    void draw_with(Pipeline::Painter painter);
    // Without a display there may be nothing to show.
    bool is_there() const;

private:
    Elements elements_for(const Wish& wish) const override;

    const std::string stand_in_;
    std::atomic<Pipeline::Painter> painter_{nullptr};
};

}  // namespace zan::media
