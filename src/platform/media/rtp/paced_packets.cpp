/*
 * Packets wait in two queues and leave one at a time, no faster than the set rate. Taking one
 * moves free_at_ on by the time its payload fills the line. bytes_ sums the payloads in both
 * queues, so every way in or out must adjust it.
 */
#include "platform/media/rtp/paced_packets.h"

#include <algorithm>
#include <utility>

namespace zan::media {

using namespace std::chrono_literals;

void PacedPackets::set_rate(uint32_t kbits) {
    kbits_ = kbits;
    if (kbits) return;
    urgent_.clear();
    usual_.clear();
    bytes_ = 0;
}

void PacedPackets::add(Packet packet) {
    bytes_ += packet.payload.size();
    (packet.kind == Packet::fresh || packet.kind == Packet::copy ? usual_ : urgent_).push_back(std::move(packet));
}

std::optional<PacedPackets::Packet> PacedPackets::take(Time now) {
    // A busy machine wakes late: what it missed meanwhile it may catch up with.
    constexpr auto longest_credit = 10ms;
    std::deque<Packet>& first = urgent_.empty() ? usual_ : urgent_;
    if (first.empty() || now < free_at_) return std::nullopt;
    Packet packet = std::move(first.front());
    first.pop_front();
    bytes_ -= packet.payload.size();
    // At 1000 kbit/s a payload of 1250 bytes costs 1250 * 8000 / 1000 = 10000 microseconds. After
    // a long idle time the sum starts 10 ms back, so a second such packet may follow at once.
    free_at_ = std::max(free_at_, now - longest_credit) + time_for(packet.payload.size());
    return packet;
}

void PacedPackets::drop_usual() {
    for (const Packet& packet : std::exchange(usual_, {})) bytes_ -= packet.payload.size();
}

PacedPackets::Time PacedPackets::next(Time now) const {
    constexpr auto rarely = 1s;
    return urgent_.empty() && usual_.empty() ? now + rarely : free_at_;
}

std::chrono::nanoseconds PacedPackets::wait(Time now) const {
    // With nothing queued the answer is 0, even while the line is still busy.
    return bytes_ ? std::max(free_at_ - now, Time::duration(0)) + time_for(bytes_) : 0ns;
}

std::chrono::nanoseconds PacedPackets::time_for(size_t bytes) const {
    return std::chrono::microseconds(kbits_ ? bytes * 8000 / kbits_ : 0);
}

}  // namespace zan::media
