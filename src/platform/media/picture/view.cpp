#include "platform/media/picture/view.h"

#include <utility>

namespace zan::media {

void View::use(const Window::Look& look) {
    {
        const std::lock_guard lock(mutex_);
        if (std::exchange(look_, look) == look) return;
    }
    worker_.post([self = shared_from_this(), look]() mutable {
        self->change(nullptr);
        if (look.handle) self->change(Window::open(look));
        self.reset();
    });
}

void View::show(const Picture& picture) {
    const std::lock_guard lock(mutex_);
    if (window_) window_->show(picture);
}

void View::change(std::unique_ptr<Window> window) {
    {
        const std::lock_guard lock(mutex_);
        window_.swap(window);
    }
    // The old one closes here, while nobody waits for it.
}

}  // namespace zan::media
