#include "platform/sip/wire/connection_limit.h"

#include <sys/resource.h>

#include <cstddef>
#include <vector>

#include "platform/sip/wire/gate.h"
#include "platform/sip/wire/library.h"

namespace zan::sip {

namespace {

constexpr size_t most_connections = 20;  // from one address

struct TakenConnection {
    int descriptor;
    sa peer;
};
std::vector<TakenConnection> taken_connections;

// The library doesn't tell when it closes one; the next one with its number has another far end.
bool is_open(const TakenConnection& connection) {
    sa peer{};
    peer.len = sizeof peer.u;
    return getpeername(connection.descriptor, &peer.u.sa, &peer.len) == 0 && sa_cmp(&peer, &connection.peer, SA_ALL);
}

// Whoever has one address of IPv6 has a whole network of them.
bool is_same_place(const sa& one, const sa& other) {
    if (sa_af(&one) != AF_INET6 || sa_af(&other) != AF_INET6) return sa_cmp(&one, &other, SA_ADDR);
    uint8_t here[16] = {}, there[16] = {};
    sa_in6(&one, here);
    sa_in6(&other, there);
    return std::equal(here, here + 8, there);
}

}  // namespace

bool may_connect(const tcp_conn* connection) {
    TakenConnection taken{tcp_conn_fd(connection), {}};
    tcp_conn_peer_get(connection, &taken.peer);
    char address[64] = "";
    sa_ntop(&taken.peer, address, sizeof address);
    const bool is_known = gate::may_be_known(address);

    rlimit limit{};
    getrlimit(RLIMIT_NOFILE, &limit);
    if (static_cast<rlim_t>(taken.descriptor) >= limit.rlim_cur / 4 * (is_known ? 3 : 2)) return false;
    if (is_known) return true;
    std::erase_if(taken_connections, [](const TakenConnection& other) { return !is_open(other); });
    const auto is_neighbour = [&](const TakenConnection& other) { return is_same_place(other.peer, taken.peer); };
    if (std::ranges::count_if(taken_connections, is_neighbour) >= static_cast<ptrdiff_t>(most_connections))
        return false;
    taken_connections.push_back(taken);
    return true;
}

}  // namespace zan::sip
