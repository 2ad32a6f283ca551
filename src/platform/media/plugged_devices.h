// Cameras, microphones and loudspeakers that are plugged into this machine, as they come and go.
#pragma once

#include <gst/gst.h>

#include <functional>
#include <initializer_list>
#include <memory>
#include <string>
#include <vector>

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

}  // namespace zan::media
