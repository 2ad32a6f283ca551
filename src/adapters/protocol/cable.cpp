/*
 * Answers whether an address lies in a network that a working interface of this host is in, and
 * reports each change of links or IPv4 addresses. The constructor opens a netlink socket and an
 * eventfd, then starts a thread that sleeps in poll on both. News on the socket leads to
 * on_change_; a write to the eventfd ends the thread. The callback carries no details, so whoever
 * gets it has to ask for the state anew.
 */
#include "adapters/protocol/cable.h"

#include <ifaddrs.h>
#include <linux/netlink.h>
#include <linux/rtnetlink.h>
#include <net/if.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

#include <array>
#include <cerrno>

#include "common/log.h"
#include "common/thread_name.h"

namespace zan {

// Only for AF_INET addresses, which the caller checks first. The value stays in network order.
static uint32_t ipv4_in(const sockaddr* address) {
    return reinterpret_cast<const sockaddr_in*>(address)->sin_addr.s_addr;
}

bool network_is_there(uint32_t ipv4) {
    ifaddrs* interfaces = nullptr;
    if (getifaddrs(&interfaces) != 0) return true;  // nothing says that it isn't
    bool found = false;
    for (const ifaddrs* one = interfaces; one; one = one->ifa_next) {
        // An interface may come without an address, so the pointer is tested before its family is
        // read.
        if (!one->ifa_addr || one->ifa_addr->sa_family != AF_INET || !one->ifa_netmask) continue;
        const uint32_t mask = ipv4_in(one->ifa_netmask);
        const bool is_running = (one->ifa_flags & IFF_UP) && (one->ifa_flags & IFF_RUNNING);
        found |= is_running && (ipv4_in(one->ifa_addr) & mask) == (ipv4 & mask);
    }
    freeifaddrs(interfaces);
    return found;
}

InterfaceWatch::InterfaceWatch(std::function<void()> on_change) : on_change_(std::move(on_change)) {
    changes_ = socket(AF_NETLINK, SOCK_RAW | SOCK_CLOEXEC | SOCK_NONBLOCK, NETLINK_ROUTE);
    end_ = eventfd(0, EFD_CLOEXEC);
    sockaddr_nl address{};
    address.nl_family = AF_NETLINK;
    address.nl_groups = RTMGRP_LINK | RTMGRP_IPV4_IFADDR;
    if (changes_ < 0 || end_ < 0 || bind(changes_, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0) {
        LOG_WARNING("nobody tells when the network goes and comes");
        return;
    }
    // Started last, since run() reads both descriptors. After a failure above there is no thread,
    // and on_change_ is never called.
    thread_ = std::thread([this] { run(); });
}

InterfaceWatch::~InterfaceWatch() {
    // The thread is woken and joined before its descriptors are closed, or it would poll closed
    // ones. This must not run inside on_change_, because a thread can't join itself.
    if (thread_.joinable()) {
        eventfd_write(end_, 1);
        thread_.join();
    }
    if (changes_ >= 0) close(changes_);
    if (end_ >= 0) close(end_);
}

void InterfaceWatch::run() const {
    name_this_thread("zan-network");
    std::array<pollfd, 2> sources{{{changes_, POLLIN, 0}, {end_, POLLIN, 0}}};
    while (true) {
        if (poll(sources.data(), sources.size(), -1) < 0) {
            if (errno == EINTR) continue;  // a signal of the client's
            return;
        }
        // Checked before the news, so that no further callback starts once the end has been
        // signalled.
        if (sources[1].revents) return;
        std::array<char, 8192> news;
        // Empties the non-blocking socket, so a burst of messages that has already arrived leads
        // to one callback. Without this, poll would return at once again.
        while (recv(changes_, news.data(), news.size(), 0) > 0) {
        }
        on_change_();
    }
}

}  // namespace zan
