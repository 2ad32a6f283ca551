// Announcements: sound that a server sends to many telephones at once, by multicast.
#pragma once

#include <chrono>
#include <functional>
#include <optional>
#include <thread>
#include <vector>

#include "platform/media/media_notices.h"
#include "platform/media/rtp/port_pair.h"

namespace zan::media {

// Listens to its groups, so that the user can be asked before anything is played.
class AnnouncementWatch {
public:
    using Tell = std::function<void(const Notice&)>;
    AnnouncementWatch(const std::vector<AnnouncementGroup>& groups, Tell tell);
    // Nothing is told any more once it is gone.
    ~AnnouncementWatch();

    const AnnouncementGroup* find(uint32_t group) const;

private:
    struct Watched {
        AnnouncementGroup group;
        PortPair ports;
        std::optional<std::chrono::steady_clock::time_point> last_heard{};
        bool is_on_air = false;
    };

    void run(const std::stop_token& ends);
    void look_at(Watched& watched) const;

    const Tell tell_;
    std::vector<Watched> watched_;
    const int wake_;
    std::jthread thread_;
};

// Where the group's sound comes in; nothing when its address is none of a group, or can't be reached.
std::optional<PortPair> join(const AnnouncementGroup& group);

}  // namespace zan::media
