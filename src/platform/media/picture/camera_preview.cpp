/*
 * Shows one camera in a preview window. If the chosen camera already shows that device, the
 * preview looks there; otherwise tried_ opens it. source_ says which of the two is being looked at
 * and is null while the preview is closed.
 */
#include "platform/media/picture/camera_preview.h"

#include <utility>

namespace zan::media {

void CameraPreview::open(DeviceNumber camera, const Window::Look& look) {
    view_->use(look);
    if (camera_ == camera) return;
    look_away();
    camera_ = camera;
    this->look();
}

void CameraPreview::close() {
    look_away();
    camera_.reset();
    view_->use({});
}

void CameraPreview::choose(const Camera::Choice& choice) {
    const bool changes = camera_ && (source_ == &chosen_) != chosen_.shows(*camera_, choice.device);
    // Say camera 1 is chosen and 2 is tried: when 2 gets chosen, tried_ has to let go of it before
    // chosen_ opens it.
    if (changes) look_away();
    chosen_.choose(choice);
    chosen_device_ = choice.device;
    if (changes) look();
}

void CameraPreview::look() {
    constexpr Camera::Wish usual{{640, 360}, 25};
    tried_.choose(*camera_);
    source_ = chosen_.shows(*camera_, chosen_device_) ? static_cast<PictureSource*>(&chosen_) : &tried_;
    // The callback shares ownership of the view, so a picture under way still finds it.
    look_ = source_->look(usual, [view = view_](const Picture& picture) { view->show(picture); });
}

void CameraPreview::look_away() {
    if (source_) std::exchange(source_, nullptr)->look_away(look_);
}

void CameraPreview::TriedCamera::choose(DeviceNumber camera) {
    if (camera_.exchange(camera) != camera) replace_soon();
}

Capture::Elements CameraPreview::TriedCamera::elements_for(const Wish& wish) {
    return wish.size ? cameras_.elements_of(camera_) : Elements{};
}

}  // namespace zan::media
