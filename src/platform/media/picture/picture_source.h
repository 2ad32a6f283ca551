// Where pictures come from, and who looks at them.
#pragma once

#include <map>
#include <mutex>

#include "platform/media/picture/picture.h"

namespace zan::media {

class PictureSource {
public:
    virtual ~PictureSource() = default;

    // As many pictures as the most demanding look wants, and at least as large where the source can choose: who looks
    // scales them. Who wishes for no size only looks along with others.
    struct Wish {
        PictureSize size;
        uint32_t frame_rate = 0;
    };
    uint32_t look(const Wish& wish, PictureTaker taker);
    void change(uint32_t look, const Wish& wish);
    // The taker is never called again.
    void look_away(uint32_t look);

    PictureSize size() const;  // of the newest picture; nothing while it is closed

protected:
    // Somebody looks, looks away, or wants something else.
    virtual void wishes_changed() {}
    Wish most_wanted() const;

    void show(const Picture& picture);
    void shows_nothing();

private:
    struct Look {
        Wish wish;
        PictureTaker taker;
    };

    mutable std::mutex mutex_;
    std::map<uint32_t, Look> looks_;
    uint32_t next_look_ = 1;
    PictureSize size_;
};

// Pictures that somebody else has: they are passed on as they come.
class PassedPictures : public PictureSource {
public:
    using PictureSource::show;
};

}  // namespace zan::media
