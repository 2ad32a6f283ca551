// The two sockets of a stream: RTP on an even port, RTCP on the next one. Nobody else can get them while they live.
#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "platform/media/media_settings.h"
#include "platform/media/rtp/endpoint.h"
#include "platform/media/rtp/packet_filter.h"

namespace zan::media {

// Arrival times come from the kernel's wall clock: they stay exact however late a packet is read.
using ArrivalTime = std::chrono::nanoseconds;
ArrivalTime wall_clock();
// That clock may be set back: then nobody waits until it is as late again.
inline bool has_passed(ArrivalTime time, ArrivalTime since, ArrivalTime now) {
    return now - since >= time || since - now > std::chrono::seconds(1);
}

class SourceQueue;

class PortPair {
public:
    enum Part { rtp = 0, rtcp = 1 };

    // Nothing when every pair of the range is taken.
    static std::optional<PortPair> bind_in(PortRange range);

    // Hears what is sent to a group, as others on this machine may, too.
    static std::optional<PortPair> join(const Endpoint& group, in_addr own);

    PortPair(PortPair&& other) noexcept;
    PortPair& operator=(PortPair&& other) noexcept;
    ~PortPair();

    uint16_t port(Part part) const { return static_cast<uint16_t>(port_ + part); }
    int socket(Part part) const;  // to wait on; -1 when closed
    void close();

    // The same ports for one more stream. It gets what one source of the far end sends, once that is named.
    PortPair branch();
    void follow(uint32_t ssrc);

    // Packets leave from this address from now on, when it is one of this machine's.
    void send_from(const Endpoint& local);
    void set_dscp(uint32_t dscp);

    // Whose packets arrive from now on; at first everybody's.
    void admit(Part part, const Admission& admission);

    bool send(Part part, const Endpoint& to, std::span<const uint8_t> packet);

    // Hands over all that has arrived, at most a few hundred packets; never waits.
    using Receiver = std::function<void(std::span<uint8_t> packet, const Endpoint& from, ArrivalTime at)>;
    void receive(Part part, const Receiver& receiver);

private:
    PortPair(int family, int rtp_socket, int rtcp_socket, uint16_t port)
        : family_(family), sockets_{rtp_socket, rtcp_socket}, port_(port) {}

    bool goes_to_branch(Part part, std::span<const uint8_t> packet, const Endpoint& from, ArrivalTime at) const;

    int family_;
    int sockets_[2];
    uint16_t port_;
    std::optional<Endpoint> local_;
    Admission admitted_[2];
    std::vector<std::shared_ptr<SourceQueue>> branches_;
    std::shared_ptr<SourceQueue> own_;  // of a branch
};

}  // namespace zan::media
