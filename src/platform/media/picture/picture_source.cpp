/*
 * Hands each picture of a source to all who look at it, and works out what they want together. One
 * mutex guards the looks and the size, and show() holds it while the takers run: look_away()
 * therefore returns only when its taker is done for good, and a taker must not call its source.
 * wishes_changed() runs after the lock is released, so it may ask most_wanted().
 */
#include "platform/media/picture/picture_source.h"

#include <algorithm>

namespace zan::media {

uint32_t PictureSource::look(const Wish& wish, PictureTaker taker) {
    uint32_t id = 0;
    {
        const std::lock_guard lock(mutex_);
        // Numbers begin at 1, so that 0 can mean no look.
        id = next_look_++;
        looks_.emplace(id, Look{wish, std::move(taker)});
    }
    wishes_changed();
    return id;
}

void PictureSource::change(uint32_t look, const Wish& wish) {
    {
        const std::lock_guard lock(mutex_);
        const auto found = looks_.find(look);
        if (found == looks_.end()) return;
        found->second.wish = wish;
    }
    wishes_changed();
}

void PictureSource::look_away(uint32_t look) {
    {
        const std::lock_guard lock(mutex_);
        looks_.erase(look);
    }
    wishes_changed();
}

PictureSize PictureSource::size() const {
    const std::lock_guard lock(mutex_);
    return size_;
}

PictureSource::Wish PictureSource::most_wanted() const {
    const std::lock_guard lock(mutex_);
    Wish most;
    for (const auto& [id, look] : looks_) {
        // Size and rate may come from different looks.
        if (look.wish.size.area() > most.size.area()) most.size = look.wish.size;
        most.frame_rate = std::max(most.frame_rate, look.wish.frame_rate);
    }
    return most;
}

void PictureSource::show(const Picture& picture) {
    const std::lock_guard lock(mutex_);
    size_ = picture.size();
    for (const auto& [id, look] : looks_) look.taker(picture);
}

void PictureSource::shows_nothing() {
    const std::lock_guard lock(mutex_);
    size_ = {};
}

}  // namespace zan::media
