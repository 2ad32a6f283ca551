// A user looks into a camera before he chooses it. Whoever sees him meanwhile goes on seeing the chosen one.
#pragma once

#include <optional>

#include "platform/media/picture/camera.h"
#include "platform/media/picture/view.h"

namespace zan::media {

class CameraPreview {
public:
    CameraPreview(Worker& worker, Camera& chosen, Worker& window_worker)
        : chosen_(chosen), tried_(worker, chosen), view_(std::make_shared<View>(window_worker)) {}

    void open(uint32_t camera, const Window::Look& look);
    void close();
    // For everybody else; a camera can be open only once.
    void choose(const Camera::Choice& choice);

private:
    // Another camera than the chosen one
    class TriedCamera : public Capture {
    public:
        TriedCamera(Worker& worker, const Camera& cameras) : Capture(worker), cameras_(cameras) {}
        void choose(uint32_t camera);

    private:
        Elements elements_for(const Wish& wish) override;

        const Camera& cameras_;
        std::atomic<uint32_t> camera_{0};
    };

    void look();
    void look_away();

    Camera& chosen_;
    TriedCamera tried_;
    const std::shared_ptr<View> view_;
    uint32_t chosen_device_ = 0;
    std::optional<uint32_t> camera_;  // none: the preview is closed
    PictureSource* source_ = nullptr;
    uint32_t look_ = 0;
};

}  // namespace zan::media
