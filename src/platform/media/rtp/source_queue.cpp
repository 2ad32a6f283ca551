/*
 * Holds RTP and RTCP packets in two queues behind one mutex until take() passes them on in the
 * order they came. follow() sets the source that belongs() compares with. put() raises an eventfd
 * that a poll can watch, and take() lowers it.
 */
#include "platform/media/rtp/source_queue.h"

#include <sys/eventfd.h>
#include <unistd.h>

#include "platform/media/rtp/rtp_packet.h"

namespace zan::media {

namespace {
// Nobody may read them for a while: they must not fill the memory.
constexpr size_t most_waiting = 1024, longest = 2048;
}  // namespace

SourceQueue::SourceQueue() : wake_(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {}

SourceQueue::~SourceQueue() { ::close(wake_); }

void SourceQueue::follow(uint32_t ssrc) {
    const std::lock_guard lock(mutex_);
    ssrc_ = ssrc;
}

// Neither kind of packet hides who sent it, also when it is encrypted.
bool SourceQueue::belongs(PortPair::Part part, std::span<const uint8_t> packet) const {
    // RTCP names its sender at byte 4, RTP at byte 8, and RTCP may come on the RTP port too.
    const size_t place = part == PortPair::rtp && !looks_like_rtcp(packet) ? 8 : 4;
    const std::lock_guard lock(mutex_);
    return ssrc_ && packet.size() >= place + 4 && read32(&packet[place]) == ssrc_;
}

void SourceQueue::put(PortPair::Part part, std::span<const uint8_t> packet, const Endpoint& from, ArrivalTime at) {
    if (packet.size() > longest) return;
    {
        const std::lock_guard lock(mutex_);
        if (waiting_[part].size() == most_waiting) waiting_[part].pop_front();
        waiting_[part].push_back({{packet.begin(), packet.end()}, from, at});
    }
    eventfd_write(wake_, 1);
}

void SourceQueue::take(PortPair::Part part, const PortPair::Receiver& receiver) {
    std::deque<Waiting> taken;
    {
        const std::lock_guard lock(mutex_);
        taken.swap(waiting_[part]);
        eventfd_t wakes = 0;
        // The counter serves both queues: cleared while the other one still holds packets, it
        // would wake nobody for them.
        if (waiting_[PortPair::rtp].empty() && waiting_[PortPair::rtcp].empty()) eventfd_read(wake_, &wakes);
    }
    // Outside the lock, so put() needn't wait for the receiver.
    for (Waiting& one : taken) receiver(one.packet, one.from, one.at);
}

}  // namespace zan::media
