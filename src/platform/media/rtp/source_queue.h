// Several sources of a far end may share one pair of ports. What one of them sends and reports waits here for the
// stream that belongs to it.
#pragma once

#include <array>
#include <deque>
#include <mutex>
#include <vector>

#include "platform/media/rtp/port_pair.h"

namespace zan::media {

class SourceQueue {
public:
    SourceQueue();
    ~SourceQueue();
    SourceQueue(const SourceQueue&) = delete;

    void follow(uint32_t ssrc);
    bool belongs(PortPair::Part part, std::span<const uint8_t> packet) const;
    void put(PortPair::Part part, std::span<const uint8_t> packet, const Endpoint& from, ArrivalTime at);
    void take(PortPair::Part part, const PortPair::Receiver& receiver);

    int waits() const { return wake_; }  // something can be read there while packets wait

private:
    struct Waiting {
        std::vector<uint8_t> packet;
        Endpoint from;
        ArrivalTime at;
    };

    const int wake_;
    mutable std::mutex mutex_;
    uint32_t ssrc_ = 0;
    std::array<std::deque<Waiting>, 2> waiting_;
};

}  // namespace zan::media
