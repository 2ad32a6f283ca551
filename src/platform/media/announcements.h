// Announcements: sound that a server sends to many telephones at once, by multicast.
#pragma once

#include <functional>
#include <thread>

#include "platform/media/media_settings.h"
#include "platform/media/rtp/port_pair.h"

namespace zan::media {

// Listens to a group, so that the user can be asked before anything is played.
class AnnouncementWatch {
public:
    using Tell = std::function<void(bool is_on_air)>;
    AnnouncementWatch(const AnnouncementGroup& group, PortPair ports, Tell tell);
    // Nothing is told any more once it is gone.
    ~AnnouncementWatch();

    const AnnouncementGroup group;

private:
    void run(const std::stop_token& ends);

    PortPair ports_;
    const Tell tell_;
    const int wake_;
    std::jthread thread_;
};

}  // namespace zan::media
