// Cameras, microphones and loudspeakers that are plugged into this machine, as they come and go.
#pragma once

#include <gst/gst.h>

#include <functional>
#include <initializer_list>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "platform/media/media_notices.h"

namespace zan::media {

class PluggedDevices {
public:
    // Kinds such as "Video/Source" or "Audio/Sink". A change is told on a thread that mustn't wait: it only posts.
    PluggedDevices(std::initializer_list<const char*> kinds, std::function<void()> on_change);
    ~PluggedDevices();
    PluggedDevices(const PluggedDevices&) = delete;
    PluggedDevices& operator=(const PluggedDevices&) = delete;

    std::vector<std::shared_ptr<GstDevice>> now() const;

    // Whoever knows them may have ended and started again, a sound server for instance, and tells us nothing any more.
    static void ask_anew();

private:
    const std::vector<std::string> kinds_;
    const std::function<void()> on_change_;
};

std::string name_of(GstDevice* device);

struct NumberedDevice {
    DeviceNumber number{};
    std::string name{};
    std::shared_ptr<GstDevice> device{};

    // Some systems describe the same device anew when anything about it changes.
    bool is(const NumberedDevice& other) const {
        return device == other.device || (number == other.number && name == other.name);
    }
};

// A device has its number again when it comes back. Only the usual one of this machine, the first of the list, has none
// of its own until another one takes its place.
class DeviceNumbers {
public:
    std::vector<NumberedDevice> number(std::span<const std::shared_ptr<GstDevice>> plugged);

private:
    std::vector<NumberedDevice> known_ = std::vector<NumberedDevice>(1);  // by number
};

// Null: it isn't there.
const NumberedDevice* find_device(std::span<const NumberedDevice> plugged, DeviceNumber number);
// The chosen one; while it isn't there the usual one. Null: there is none at all.
const NumberedDevice* device_in_use(std::span<const NumberedDevice> plugged, DeviceNumber chosen);
std::vector<Device> described(std::span<const NumberedDevice> devices);

}  // namespace zan::media
