#include "platform/sip/wire/silent_connections.h"

#include <netinet/tcp.h>
#include <sys/socket.h>

#include <algorithm>
#include <vector>

namespace zan::sip {

namespace {

// The last one that was opened to each place. The library doesn't tell when it closes it.
struct Wire {
    sa peer;
    int descriptor;
};
std::vector<Wire> wires;

}  // namespace

void remember_wire(const sa& peer, const tcp_conn* connection) {
    constexpr size_t most = 1000;
    std::erase_if(wires, [&](const Wire& known) { return sa_cmp(&known.peer, &peer, SA_ALL); });
    if (wires.size() == most) wires.clear();
    wires.push_back({peer, tcp_conn_fd(connection)});
}

void forget_wires() { wires.clear(); }

void leave_silent_connection(const sa& peer) {
    constexpr uint32_t long_silence = 30000;  // ms; others may well be answered on it
    const auto wire =
        std::ranges::find_if(wires, [&](const Wire& known) { return sa_cmp(&known.peer, &peer, SA_ALL); });
    if (wire == wires.end()) return;
    sa far_end{};
    far_end.len = sizeof far_end.u;
    tcp_info info{};
    socklen_t size = sizeof info;
    if (getpeername(wire->descriptor, &far_end.u.sa, &far_end.len) == 0 && sa_cmp(&far_end, &peer, SA_ALL) &&
        getsockopt(wire->descriptor, IPPROTO_TCP, TCP_INFO, &info, &size) == 0 &&
        info.tcpi_last_data_recv >= long_silence)
        shutdown(wire->descriptor, SHUT_RDWR);  // the library hears of it as of any other end
}

}  // namespace zan::sip
