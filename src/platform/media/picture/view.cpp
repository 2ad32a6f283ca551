/*
 * Keeps the window that a view draws in and exchanges it on the worker. use() notes the wish under
 * the mutex and posts the change; show() draws in whatever window is there at that moment, and
 * without one the picture is dropped.
 */
#include "platform/media/picture/view.h"

#include <utility>

#include "platform/media/picture/still_image.h"

namespace zan::media {

View::~View() {
    // The job takes the window along, so it closes on the worker and not on the thread that lets
    // go of the view.
    if (window_) worker_.post([window = std::shared_ptr<Window>(std::move(window_))] {});
}

void View::use(const std::optional<Window::Look>& wanted) {
    const Window::Look look = wanted.value_or(Window::Look());
    {
        const std::lock_guard lock(mutex_);
        const Window::Look before = std::exchange(look_, wanted).value_or(Window::Look());
        // No look and an empty look count as equal here: only the answer of is_seen() changes, and
        // no window has to.
        if (before == look) return;
        if (before.handle != look.handle) has_pictures_ = false;
    }
    worker_.post([self = shared_from_this(), look]() mutable {
        // The old window goes first, so two never draw in the same handle.
        self->change(nullptr);
        if (look.handle) self->change(Window::open(look));
        if (look.handle && !look.start_image.empty()) self->show_start_image(look.start_image);
        self.reset();
    });
}

bool View::is_seen() const {
    const std::lock_guard lock(mutex_);
    return look_.has_value();
}

void View::show(const Picture& picture) {
    const std::lock_guard lock(mutex_);
    has_pictures_ = true;
    if (window_) window_->show(picture);
}

void View::show_start_image(const std::string& file) {
    // Read without the lock, or show() would wait for the disk. Pictures may have come meanwhile,
    // hence the check afterwards.
    const std::optional<Picture> image = read_image(file);
    const std::lock_guard lock(mutex_);
    if (image && window_ && !has_pictures_) window_->show(*image);
}

void View::change(std::unique_ptr<Window> window) {
    {
        const std::lock_guard lock(mutex_);
        window_.swap(window);
    }
    // The old one closes here, while nobody waits for it.
}

}  // namespace zan::media
