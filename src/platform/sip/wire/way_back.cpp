/*
 * Remembers from which local address and port a TCP connection to a far end ran, and opens the
 * next one from there. come_back_the_same_way() records a way, connect_from_known_place() binds to
 * it and, if that fails, connects once more without the old port. A timer then drops ways on which
 * the far end stays silent. The functions share known_ways without a lock, so they have to stay on
 * one thread.
 */
#include "platform/sip/wire/way_back.h"

#include <netinet/tcp.h>

#include <vector>

#include "platform/sip/wire/addresses.h"
#include "platform/sip/wire/socket_options.h"

namespace zan::sip {

namespace {

std::string own_address;

struct Way {
    sa peer, local;
    int descriptor = -1;  // of the connection that was opened last
};
std::vector<Way> known_ways;

// The pointer holds only until known_ways changes.
Way* known_way_to(const sa* peer) {
    const auto way = std::ranges::find_if(known_ways, [&](const Way& way) { return sa_cmp(&way.peer, peer, SA_ALL); });
    return way == known_ways.end() ? nullptr : &*way;
}

// The descriptor may belong to another connection by now, so it counts only while its local
// address is still that of the way. With -1 or a closed one getsockname fails, and the way stays.
bool isnt_answered(const Way& way) {
    sa local{};
    local.len = sizeof local.u;
    tcp_info info{};
    socklen_t size = sizeof info;
    return getsockname(way.descriptor, &local.u.sa, &local.len) == 0 && sa_cmp(&local, &way.local, SA_ALL) &&
           getsockopt(way.descriptor, IPPROTO_TCP, TCP_INFO, &info, &size) == 0 && info.tcpi_state == TCP_SYN_SENT;
}

tmr after_coming_back{};

void leave_dead_ways() {
    constexpr uint64_t patience = 4000;  // ms
    tmr_start(&after_coming_back, patience, [](void*) { std::erase_if(known_ways, isnt_answered); }, nullptr);
}

}  // namespace

void start_connections_from(std::string address) {
    if (own_address != address) known_ways.clear();
    own_address = std::move(address);
}

void come_back_the_same_way(const tcp_conn* connection) {
    Way way;
    if (tcp_conn_peer_get(connection, &way.peer) != 0 || tcp_conn_local_get(connection, &way.local) != 0) return;
    std::erase_if(known_ways, [&](const Way& old) { return sa_cmp(&old.peer, &way.peer, SA_ALL); });
    known_ways.push_back(way);
}

void look_for_another_way(const sa& peer) {
    std::erase_if(known_ways, [&](const Way& way) { return sa_cmp(&way.peer, &peer, SA_ADDR); });
}

void forget_ways() {
    tmr_cancel(&after_coming_back);
    known_ways.clear();
}

int connect_from_known_place(tcp_conn** connection, const sa* peer, tcp_estab_h* on_open, tcp_recv_h* on_data,
                             tcp_close_h* on_close, void* context) {
    const auto connect_from = [&](const sa* local) {
        if (const int error = tcp_conn_alloc(connection, peer, on_open, on_data, on_close, context)) return error;
        int error = local ? tcp_conn_bind(*connection, local) : 0;
        if (!error) error = tcp_conn_connect(*connection, peer);
        // Leaves a null pointer, so that the second try below starts with a new connection.
        if (error)
            *connection = static_cast<tcp_conn*>(mem_deref(*connection));
        else
            prepare_for_stream(tcp_conn_fd(*connection));
        return error;
    };
    if (Way* way = known_way_to(peer); way && connect_from(&way->local) == 0) {
        way->descriptor = tcp_conn_fd(*connection);
        leave_dead_ways();
        return 0;
    }
    // Port 0 lets the system choose one; an address of the other family couldn't be bound for this
    // peer.
    sa local{};
    const bool has_local = !own_address.empty() && is_ipv6(own_address) == (sa_af(peer) == AF_INET6) &&
                           sa_set_str(&local, own_address.c_str(), 0) == 0;
    return connect_from(has_local ? &local : nullptr);
}

}  // namespace zan::sip
