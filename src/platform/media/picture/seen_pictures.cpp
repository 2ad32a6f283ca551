/*
 * Passes the far end's pictures, or our own during a test, to at most two takers, and tells of the
 * first picture and of each new size. take() feeds far_pictures_ even during a test, while show()
 * is where both kinds meet, under the mutex.
 */
#include "platform/media/picture/seen_pictures.h"

#include <utility>

namespace zan::media {

SeenPictures::SeenPictures(uint32_t session, MediaType type, PictureSource& own, Tell tell)
    : session_(session), type_(type), own_(own), tell_(std::move(tell)) {}

void SeenPictures::take(const Picture& picture) {
    ++count_;
    if (std::exchange(is_first_, false)) {
        const auto [width, height] = picture.size();
        type_ == presentation ? tell_(DataDecoded{session_, width, height})
                              : tell_(VideoDecoded{session_, width, height});
    }
    far_pictures_.show(picture);
    if (!sees_ourselves_) show(picture);
}

void SeenPictures::look_at_ourselves(bool on) {
    sees_ourselves_ = on;
    const auto taker = [this](const Picture& picture) {
        if (sees_ourselves_) show(picture);
    };
    if (on && !own_look_) own_look_ = own_.look({}, taker);
    if (!on && own_look_) own_.look_away(std::exchange(own_look_, 0));
}

// The takers and tell_ are called with the mutex held, so calling show_to() from within them would
// deadlock.
void SeenPictures::show(const Picture& picture) {
    const std::lock_guard lock(mutex_);
    const PictureSize now = picture.size();
    if (now != size()) {
        width_ = now.width;
        height_ = now.height;
        type_ == presentation ? tell_(DataFrameSize{session_, now.width, now.height})
                              : tell_(VideoFrameSize{session_, now.width, now.height});
    }
    if (taker_) taker_(picture);
    if (source_taker_) source_taker_(picture);
}

void SeenPictures::show_to(PictureTaker taker) {
    const std::lock_guard lock(mutex_);
    // The old taker ends up in the parameter and is destroyed after the lock is released; it isn't
    // called again once this returns.
    taker_.swap(taker);
}

void SeenPictures::show_source_to(PictureTaker taker) {
    const std::lock_guard lock(mutex_);
    source_taker_.swap(taker);
}

bool SeenPictures::is_source_shown() const {
    const std::lock_guard lock(mutex_);
    return source_taker_ != nullptr;
}

}  // namespace zan::media
