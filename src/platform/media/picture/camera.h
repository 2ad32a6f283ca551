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
        DeviceNumber device{};
        std::string image{};         // shown in place of the camera
        uint32_t quarter_turns = 0;  // to the right
        bool is_covered = false;     // black, and the camera is off

        bool operator==(const Choice&) const = default;
    };
    void choose(const Choice& choice);
    // Changes pictures on their way: the camera stays open.
    void tune(const CameraTuning& tuning) { tuning_ = tuning; }
    CameraTuning tuning() const override { return tuning_; }
    std::vector<Device> devices() const;
    bool has(DeviceNumber device) const;
    bool shows(DeviceNumber device, DeviceNumber chosen) const;  // once that is chosen
    Elements elements_of(DeviceNumber device) const;             // turned as the chosen one is
    // No call has seen the user yet: while the chosen camera is gone, the usual one is shown.
    void begin_anew();

private:
    Elements elements_for(const Wish& wish) override;
    Elements stand_in(const Wish& wish) const;
    const NumberedDevice* camera_for(DeviceNumber chosen) const;
    std::shared_ptr<GstDevice> pick();
    static Elements shown_by(const std::shared_ptr<GstDevice>& device, const std::string& turn);
    std::string turn() const;
    void failed(const Elements& elements) override;
    void devices_changed();
    void list_devices();
    void recognize_usual(std::span<const NumberedDevice> now);

    const Tell tell_;
    const std::string stand_in_;
    std::atomic<CameraTuning> tuning_{};
    mutable std::mutex mutex_;
    std::vector<NumberedDevice> cameras_;
    Choice choice_;
    std::optional<NumberedDevice> in_use_;  // since the first look of a call

    std::mutex one_list_at_a_time_;  // a camera may be plugged in while the first one is made
    DeviceNumbers numbers_;
    std::optional<PluggedDevices> plugged_;  // unless something stands in for the camera
};

}  // namespace zan::media
