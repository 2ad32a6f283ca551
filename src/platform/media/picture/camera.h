// The user's camera, or what stands in for it.
#pragma once

#include "platform/media/media_notices.h"
#include "platform/media/picture/capture.h"
#include "platform/media/plugged_devices.h"

namespace zan::media {

class Camera : public Capture {
public:
    using Tell = std::function<void(const Notice&)>;
    Camera(Worker& worker, Tell tell);
    ~Camera() override;

    // What the user chose; all looks see a change at once.
    struct Choice {
        uint32_t device = 0;         // its number
        std::string image{};         // shown in place of the camera
        uint32_t quarter_turns = 0;  // to the right
        bool is_covered = false;     // black, and the camera is off

        bool operator==(const Choice&) const = default;
    };
    void choose(const Choice& choice);
    std::vector<Device> devices() const;
    bool has(uint32_t device) const;
    bool is_same(uint32_t device, uint32_t other) const;
    Elements elements_of(uint32_t device) const;  // turned as the chosen one is

private:
    Elements elements_for(const Wish& wish) override;
    std::shared_ptr<GstDevice> pick();
    static Elements shown_by(const std::shared_ptr<GstDevice>& device, const std::string& turn);
    std::string turn() const;
    void failed(const Elements& elements) override;
    void devices_changed();
    void list_devices();

    const Tell tell_;
    const std::string stand_in_;
    mutable std::mutex mutex_;
    std::vector<NumberedDevice> cameras_;
    Choice choice_;
    std::optional<NumberedDevice> in_use_;

    DeviceNumbers numbers_;                  // of the worker, after the beginning
    std::optional<PluggedDevices> plugged_;  // unless something stands in for the camera
};

}  // namespace zan::media
