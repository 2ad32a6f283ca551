// What is seen of a stream here: the far end's pictures or, to test them, what goes there.
#pragma once

#include <atomic>
#include <functional>
#include <mutex>

#include "platform/media/media_notices.h"
#include "platform/media/picture/picture_source.h"

namespace zan::media {

class SeenPictures {
public:
    using Tell = std::function<void(const Notice&)>;
    SeenPictures(uint32_t session, MediaType type, PictureSource& own, Tell tell);
    ~SeenPictures() { look_at_ourselves(false); }

    void begin() { is_first_ = true; }  // the far end's pictures, once more
    // Each of the far end's
    void take(const Picture& picture);
    void look_at_ourselves(bool on);

    // One for the whole call, one for this stream alone.
    void show_to(PictureTaker taker);
    void show_source_to(PictureTaker taker);
    bool is_source_shown() const;
    // For whoever looks along.
    PictureSource& far_pictures() { return far_pictures_; }

    uint32_t count() const { return count_; }
    PictureSize size() const { return {width_, height_}; }

private:
    void show(const Picture& picture);

    const uint32_t session_;
    const MediaType type_;
    PictureSource& own_;
    const Tell tell_;
    PassedPictures far_pictures_;

    mutable std::mutex mutex_;
    PictureTaker taker_, source_taker_;
    bool is_first_ = true;
    std::atomic<uint32_t> count_{0}, width_{0}, height_{0};
    std::atomic<bool> sees_ourselves_{false};
    uint32_t own_look_ = 0;
};

}  // namespace zan::media
