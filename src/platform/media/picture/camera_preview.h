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

    void open(DeviceNumber camera, const Window::Look& look);
    void close();
    // For everybody else; a camera can be open only once.
    void choose(const Camera::Choice& choice);

private:
    // Another camera than the chosen one
    class TriedCamera : public Capture {
    public:
        TriedCamera(Worker& worker, const Camera& cameras) : Capture(worker), cameras_(cameras) {}
        ~TriedCamera() override { close(); }
        void choose(DeviceNumber camera);

    private:
        Elements elements_for(const Wish& wish) override;
        CameraTuning tuning() const override { return cameras_.tuning(); }

        const Camera& cameras_;
        std::atomic<DeviceNumber> camera_{};
    };

    void look();
    void look_away();

    Camera& chosen_;
    TriedCamera tried_;
    const std::shared_ptr<View> view_;
    DeviceNumber chosen_device_{};
    std::optional<DeviceNumber> camera_;  // none: the preview is closed
    PictureSource* source_ = nullptr;
    uint32_t look_ = 0;
};

}  // namespace zan::media
