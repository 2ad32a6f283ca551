/*
 * Opens the UDP sockets for RTP and RTCP, sends from them and hands what arrives to a receiver.
 * Sockets come from bind_in, as two neighbouring ports, or from join, as one for a multicast
 * group. Branches share the kernel sockets of their parent to send, but don't read them: the
 * parent's receive sorts packets into their queues, and a branch's receive takes from its own
 * queue. So a branch hears something only while the parent is read. A socket that is closed or was
 * never there is -1.
 */
#include "platform/media/rtp/port_pair.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cstring>
#include <memory>
#include <utility>

#include "platform/media/rtp/rtp_packet.h"
#include "platform/media/rtp/source_queue.h"

namespace zan::media {

namespace {

// Some telephones send a whole picture in one packet, and leave it to the network to cut it.
constexpr size_t largest_packet = 65536;
constexpr size_t packets_at_once = 8;
// With 8 packets a round, one call of receive reads at most 256; the rest stay in the socket for
// the next call.
constexpr int most_rounds = 32;  // a flood must not hold up the other calls

int open_socket(int family) {
    const int fd = socket(family, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (fd < 0) return -1;
    const int on = 1, off = 0;
    if (family == AF_INET6) setsockopt(fd, IPPROTO_IPV6, IPV6_V6ONLY, &off, sizeof off);
    // The kernel notes when a packet came, and arrival_of reads it; so a late wake-up of ours
    // doesn't look like a delay of the network.
    setsockopt(fd, SOL_SOCKET, SO_TIMESTAMPNS, &on, sizeof on);
    constexpr int room_for_bursts = 1 << 20;  // a busy machine reads a whole picture late
    setsockopt(fd, SOL_SOCKET, SO_RCVBUF, &room_for_bursts, sizeof room_for_bursts);
    return fd;
}

int bind_socket(int family, uint16_t port) {
    const int fd = open_socket(family);
    if (fd < 0) return -1;
    sockaddr_storage any{};
    any.ss_family = static_cast<sa_family_t>(family);
    if (family == AF_INET6)
        reinterpret_cast<sockaddr_in6&>(any).sin6_port = htons(port);
    else
        reinterpret_cast<sockaddr_in&>(any).sin_port = htons(port);
    const socklen_t length = family == AF_INET6 ? sizeof(sockaddr_in6) : sizeof(sockaddr_in);
    if (bind(fd, reinterpret_cast<sockaddr*>(&any), length) == 0) return fd;
    ::close(fd);
    return -1;
}

// A machine may run without IPv6.
int usable_family() {
    static const int family = [] {
        const int fd = open_socket(AF_INET6);
        if (fd < 0) return AF_INET;
        ::close(fd);
        return AF_INET6;
    }();
    return family;
}

bool is_own_address(const Endpoint& local) {
    sockaddr_storage address;
    const socklen_t length = fill(address, local.with_port(0), usable_family());
    const int fd = length ? open_socket(usable_family()) : -1;
    if (fd < 0) return false;
    // Port 0 lets the kernel choose a free one, so a port in use doesn't spoil the answer. The
    // bind is only a question, and the socket goes at once.
    const bool own = bind(fd, reinterpret_cast<sockaddr*>(&address), length) == 0;
    ::close(fd);
    return own;
}

ArrivalTime arrival_of(const msghdr& message) {
    for (cmsghdr* part = CMSG_FIRSTHDR(&message); part; part = CMSG_NXTHDR(const_cast<msghdr*>(&message), part)) {
        if (part->cmsg_level != SOL_SOCKET || part->cmsg_type != SCM_TIMESTAMPNS) continue;
        timespec at;
        std::memcpy(&at, CMSG_DATA(part), sizeof at);
        return std::chrono::seconds(at.tv_sec) + std::chrono::nanoseconds(at.tv_nsec);
    }
    return wall_clock();
}

}  // namespace

ArrivalTime wall_clock() { return std::chrono::system_clock::now().time_since_epoch(); }

std::optional<PortPair> PortPair::bind_in(PortRange range) {
    // Pairs begin at an even port: 10001 to 10010 gives first = 10002 and (10010 - 10002 + 1) / 2
    // = 4 pairs, the last at 10008 and 10009.
    const uint32_t first = (range.minimum + 1u) & ~1u;
    if (range.minimum == 0 || first + 1 > range.maximum) return std::nullopt;
    const uint32_t pairs = (range.maximum - first + 1) / 2;

    // Going round the range keeps a new call clear of the last packets of the one before.
    static std::atomic<uint32_t> next{0};
    const uint32_t start = next.fetch_add(1, std::memory_order_relaxed);
    const int family = usable_family();
    for (uint32_t i = 0; i < pairs; ++i) {
        const auto port = static_cast<uint16_t>(first + 2 * ((start + i) % pairs));
        const int rtp_socket = bind_socket(family, port);
        if (rtp_socket < 0) continue;
        // Both ports or none: if the second is taken, the first is given back and the next pair is
        // tried.
        const int rtcp_socket = bind_socket(family, static_cast<uint16_t>(port + 1));
        if (rtcp_socket >= 0) return PortPair(family, rtp_socket, rtcp_socket, port);
        ::close(rtp_socket);
    }
    return std::nullopt;
}

std::optional<PortPair> PortPair::join(const Endpoint& group, in_addr own) {
    const int family = group.is_ipv4() ? AF_INET : AF_INET6;
    const int fd = open_socket(family);
    if (fd < 0) return std::nullopt;
    // From here on the object owns the socket, so each early return closes it.
    PortPair joined(family, fd, -1, group.port);
    const int on = 1;
    setsockopt(fd, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    sockaddr_storage address;
    const socklen_t length = fill(address, group, family);
    if (bind(fd, reinterpret_cast<sockaddr*>(&address), length) != 0) return std::nullopt;

    ip_mreq ipv4{{}, own};
    std::memcpy(&ipv4.imr_multiaddr, &group.address.s6_addr[12], sizeof ipv4.imr_multiaddr);
    const ipv6_mreq ipv6{group.address, 0};
    const int failed = family == AF_INET ? setsockopt(fd, IPPROTO_IP, IP_ADD_MEMBERSHIP, &ipv4, sizeof ipv4)
                                         : setsockopt(fd, IPPROTO_IPV6, IPV6_JOIN_GROUP, &ipv6, sizeof ipv6);
    if (failed) return std::nullopt;
    return joined;
}

// The moved object keeps -1, so its destructor doesn't close the sockets that now belong here.
PortPair::PortPair(PortPair&& other) noexcept
    : family_(other.family_),
      sockets_{std::exchange(other.sockets_[0], -1), std::exchange(other.sockets_[1], -1)},
      port_(other.port_),
      local_(other.local_),
      admitted_{other.admitted_[0], other.admitted_[1]},
      branches_(std::move(other.branches_)),
      own_(std::move(other.own_)) {}

// The old sockets go to `other` and are closed when it is destroyed, not at once.
PortPair& PortPair::operator=(PortPair&& other) noexcept {
    std::swap(family_, other.family_);
    std::swap(sockets_, other.sockets_);
    std::swap(port_, other.port_);
    std::swap(local_, other.local_);
    std::swap(admitted_, other.admitted_);
    std::swap(branches_, other.branches_);
    std::swap(own_, other.own_);
    return *this;
}

PortPair::~PortPair() { close(); }

void PortPair::close() {
    for (int& fd : sockets_)
        if (fd >= 0) ::close(std::exchange(fd, -1));
}

int PortPair::socket(Part part) const {
    // A branch's copy of the socket would wake it for the parent's packets too, so its queue is
    // what to wait on, given under rtp alone.
    if (own_ && sockets_[part] >= 0) return part == rtp ? own_->waits() : -1;
    return sockets_[part];
}

PortPair PortPair::branch() {
    // Duplicates share the kernel's socket with its port and options, but each is closed on its
    // own. Copying a -1 fails and gives -1 again.
    const auto copy = [this](Part part) { return fcntl(sockets_[part], F_DUPFD_CLOEXEC, 0); };
    PortPair made(family_, copy(rtp), copy(rtcp), port_);
    made.local_ = local_;
    // One queue, held from both sides: the parent's receive fills it through branches_, the
    // branch's receive empties it through own_.
    made.own_ = branches_.emplace_back(std::make_shared<SourceQueue>());
    return made;
}

void PortPair::follow(uint32_t ssrc) {
    if (own_) own_->follow(ssrc);
}

// Reports of somebody who sends nothing may be about any of our sources.
bool PortPair::goes_to_branch(Part part, std::span<const uint8_t> packet, const Endpoint& from, ArrivalTime at) const {
    // The first branch that claims the packet has it alone, and the parent's receiver doesn't see
    // it.
    const auto its_own = std::ranges::find_if(branches_, [&](const auto& one) { return one->belongs(part, packet); });
    if (its_own != branches_.end()) return (*its_own)->put(part, packet, from, at), true;
    if (looks_like_rtcp(packet))
        for (const auto& branch : branches_) branch->put(part, packet, from, at);
    // Also after a report went to all branches: the parent's receiver gets it as well.
    return false;
}

void PortPair::send_from(const Endpoint& local) {
    static constexpr in6_addr any{};
    const bool named = std::memcmp(&local.address, &any, sizeof any) != 0 && local.text() != "0.0.0.0";
    if (named && is_own_address(local))
        local_ = local;
    else
        local_.reset();
}

void PortPair::set_dscp(uint32_t dscp) {
    // DSCP is the upper six bits of the field, above the two for ECN: 46 becomes 184.
    const int field = static_cast<int>((dscp & 0x3f) << 2);
    for (const int fd : sockets_) {
        setsockopt(fd, IPPROTO_IP, IP_TOS, &field, sizeof field);
        if (family_ == AF_INET6) setsockopt(fd, IPPROTO_IPV6, IPV6_TCLASS, &field, sizeof field);
    }
}

void PortPair::admit(Part part, const Admission& admission) {
    // A filter on the shared socket would also cut what the parent and other branches should get,
    // so a branch sets none.
    if (own_ || admitted_[part] == admission) return;
    admitted_[part] = admission;
    media::admit(sockets_[part], admission);
}

bool PortPair::send(Part part, const Endpoint& to, std::span<const uint8_t> packet) {
    if (sockets_[part] < 0 || !to) return false;
    sockaddr_storage address;
    iovec data{const_cast<uint8_t*>(packet.data()), packet.size()};
    msghdr message{};
    message.msg_name = &address;
    message.msg_namelen = fill(address, to, family_);
    message.msg_iov = &data;
    message.msg_iovlen = 1;
    if (message.msg_namelen == 0) return false;

    alignas(cmsghdr) char control[CMSG_SPACE(sizeof(in6_pktinfo))] = {};
    if (local_ && local_->is_ipv4() == to.is_ipv4()) {
        message.msg_control = control;
        // A socket for both kinds takes an IPv4 source this way too, in its mapped form.
        if (family_ == AF_INET6) {
            message.msg_controllen = CMSG_SPACE(sizeof(in6_pktinfo));
            cmsghdr* source = CMSG_FIRSTHDR(&message);
            source->cmsg_level = IPPROTO_IPV6;
            source->cmsg_type = IPV6_PKTINFO;
            source->cmsg_len = CMSG_LEN(sizeof(in6_pktinfo));
            const in6_pktinfo info{.ipi6_addr = local_->address, .ipi6_ifindex = 0};
            std::memcpy(CMSG_DATA(source), &info, sizeof info);
        } else {
            message.msg_controllen = CMSG_SPACE(sizeof(in_pktinfo));
            cmsghdr* source = CMSG_FIRSTHDR(&message);
            source->cmsg_level = IPPROTO_IP;
            source->cmsg_type = IP_PKTINFO;
            source->cmsg_len = CMSG_LEN(sizeof(in_pktinfo));
            in_pktinfo info{};
            std::memcpy(&info.ipi_spec_dst, &local_->address.s6_addr[12], 4);
            std::memcpy(CMSG_DATA(source), &info, sizeof info);
        }
    }
    // The socket doesn't block: with a full buffer this is false and the packet isn't sent.
    return sendmsg(sockets_[part], &message, MSG_NOSIGNAL) == static_cast<ssize_t>(packet.size());
}

void PortPair::receive(Part part, const Receiver& receiver) {
    if (sockets_[part] < 0) return;
    if (own_) return own_->take(part, receiver);
    struct Slot {
        alignas(cmsghdr) std::array<char, 128> control;
        sockaddr_storage from;
        iovec vector;
    };
    std::array<Slot, packets_at_once> slots;
    std::array<mmsghdr, packets_at_once> messages;
    // Never filled by us: it costs only the memory that packets have touched.
    std::array<std::array<uint8_t, largest_packet>, packets_at_once> data;
    for (int round = 0; round < most_rounds; ++round) {
        for (size_t i = 0; i < packets_at_once; ++i) {
            Slot& slot = slots[i];
            slot.vector = {data[i].data(), data[i].size()};
            // Set anew in each round, as the kernel overwrites the lengths of the name and the
            // control data with what it used.
            messages[i] = {};
            messages[i].msg_hdr.msg_name = &slot.from;
            messages[i].msg_hdr.msg_namelen = sizeof slot.from;
            messages[i].msg_hdr.msg_iov = &slot.vector;
            messages[i].msg_hdr.msg_iovlen = 1;
            messages[i].msg_hdr.msg_control = slot.control.data();
            messages[i].msg_hdr.msg_controllen = slot.control.size();
        }
        const int count = recvmmsg(sockets_[part], messages.data(), packets_at_once, MSG_DONTWAIT, nullptr);
        for (int i = 0; i < count; ++i) {
            if (messages[i].msg_hdr.msg_flags & MSG_TRUNC) continue;
            const std::span<uint8_t> packet{data[i].data(), messages[i].msg_len};
            const Endpoint from = endpoint_of(slots[i].from);
            const ArrivalTime at = arrival_of(messages[i].msg_hdr);
            // The span points into `data`, which the next round overwrites, so a receiver that
            // needs the bytes later must copy them.
            if (!goes_to_branch(part, packet, from, at)) receiver(packet, from, at);
        }
        // Fewer than asked for, or -1 on an error or an empty socket, ends the reading.
        if (count < static_cast<int>(packets_at_once)) return;
    }
}

}  // namespace zan::media
