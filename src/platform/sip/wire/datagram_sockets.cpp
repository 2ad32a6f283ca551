/*
 * Lets a new UDP socket take over a port while older ones still need theirs. leave_port puts an
 * unbound socket under the old descriptor numbers, which frees the port; once the new socket is
 * bound, share_port puts it under those numbers. The numbers returned by the first call must reach
 * the second.
 */
#include "platform/sip/wire/datagram_sockets.h"

#include <fcntl.h>
#include <unistd.h>

#include <mutex>

#include "platform/sip/wire/library.h"

namespace zan::sip {

namespace {

struct DatagramSocket {
    int descriptor;
    sa local;
};
std::mutex sockets_guard;
std::vector<DatagramSocket> datagram_sockets;

// The library doesn't tell when it closes one.
bool is_open(const DatagramSocket& socket) {
    sa local{};
    local.len = sizeof local.u;
    // A number that was closed and given to something else has another local address, or none.
    return getsockname(socket.descriptor, &local.u.sa, &local.len) == 0 && sa_cmp(&local, &socket.local, SA_ALL);
}

// A socket bound to every address blocks its port for a single one too, and the other way round,
// within one family.
std::vector<int> sockets_in_the_way(const sa& wanted) {
    std::lock_guard lock(sockets_guard);
    std::erase_if(datagram_sockets, [](const DatagramSocket& socket) { return !is_open(socket); });
    std::vector<int> found;
    for (const DatagramSocket& socket : datagram_sockets)
        if (sa_port(&socket.local) == sa_port(&wanted) && sa_af(&socket.local) == sa_af(&wanted) &&
            (sa_cmp(&socket.local, &wanted, SA_ADDR) || sa_is_any(&socket.local) || sa_is_any(&wanted)))
            found.push_back(socket.descriptor);
    return found;
}

// The holders keep their numbers and notice nothing; dup3 closes what was there before.
void replace(const std::vector<int>& descriptors, int by) {
    for (const int descriptor : descriptors) dup3(by, descriptor, O_CLOEXEC);
}

}  // namespace

bool still_answers_at(const std::string& address, uint16_t port) {
    sa wanted{};
    return sa_set_str(&wanted, address.c_str(), port) == 0 && !sockets_in_the_way(wanted).empty();
}

std::vector<int> leave_port(const sa& place) {
    // With port 0 the system picks a free one, so nobody can be in the way.
    if (!sa_port(&place)) return {};
    std::vector<int> former = sockets_in_the_way(place);
    if (!former.empty()) {
        const int unbound = ::socket(sa_af(&place), SOCK_DGRAM | SOCK_CLOEXEC, 0);
        replace(former, unbound);
        close(unbound);
    }
    return former;
}

void share_port(const sa& place, int descriptor, const std::vector<int>& former) {
    if (!sa_port(&place)) return;
    replace(former, descriptor);
    std::lock_guard lock(sockets_guard);
    datagram_sockets.push_back({descriptor, place});
}

}  // namespace zan::sip
