#include "platform/sip/wire/connections.h"

#include <netinet/tcp.h>
#include <sys/socket.h>

#include <unordered_map>
#include <vector>

#include "platform/call_thread/call_thread.h"
#include "platform/sip/wire/engine.h"
#include "platform/sip/wire/transports.h"
#include "platform/sip/wire/way_back.h"

namespace zan::sip {

namespace {

struct WatchedRegistration {
    std::string call_id;
    OnConnectionLost on_lost;
};

struct Connection {
    sa peer{};
    bool has_answered = false;
    std::vector<WatchedRegistration> registrations;
    Ref<sip_keepalive> keepalive;
};

struct Opening {
    sa peer;
    std::string server_name;
    tcp_estab_h* on_open;
};

// By the library's record of each; the next one there takes its place.
std::unordered_map<void*, Opening> openings;
std::unordered_map<void*, Connection> connections;

// The last one that was opened to each place. The library doesn't tell when it closes it.
struct Wire {
    sa peer;
    int descriptor;
};
std::vector<Wire> wires;

// Calls came by them that aren't over yet. The library gives back each connection when it forgets it, and those that
// live on once more when they end: they are counted here for that, and for us.
std::vector<void*> needed;
bool stops_listening = false;
tmr next_look{};

bool is_open(void* connection) {
    sip_msg any{};
    any.tp = SIP_TRANSP_TCP;
    any.sock = connection;
    return sip_msg_tcpconn(&any) != nullptr;
}

void give_back(void* connection) {
    if (is_open(connection)) mem_deref(connection);
    mem_deref(connection);
}

void end_unneeded(void*) {
    constexpr uint64_t pause = 10000;  // ms
    std::erase_if(needed, [](void* connection) {
        constexpr uint32_t by_nobody_else = 2;
        const bool is_over = !is_open(connection) || mem_nrefs(connection) == by_nobody_else;
        if (is_over) give_back(connection);
        return is_over;
    });
    if (!needed.empty()) tmr_start(&next_look, pause, end_unneeded, nullptr);
}

void on_end(int error, void* context) {
    const auto ended = connections.extract(context);
    const Connection& connection = ended.mapped();
    if (error == ETIMEDOUT) look_for_another_way(connection.peer);
    engine::on_connection_end(connection.peer, connection.has_answered, error);
    const bool by_us = error == EBADMSG || error == EOVERFLOW;
    for (const WatchedRegistration& registration : connection.registrations)
        call_thread::post([on_lost = registration.on_lost, by_us] { on_lost(by_us); });
}

Connection& connection_of(const sip_msg* message) {
    std::erase_if(connections, [](const auto& known) { return !known.second.keepalive; });  // closed by ourselves
    Connection& connection = connections[message->sock];
    if (!connection.keepalive) {
        constexpr uint32_t no_pings = 1 << 20;  // not every server answers them; a refresh is sign enough
        connection.peer = message->src;
        sip_keepalive_start(connection.keepalive.out(), engine::stack(), message, no_pings, on_end, message->sock);
    }
    return connection;
}

void on_opened(void* connection) {
    const Opening opening = openings.extract(connection).mapped();
    engine::remember_server(opening.peer, opening.server_name);
    opening.on_open(connection);
    sip_msg first{};
    first.tp = SIP_TRANSP_TCP;
    first.sock = connection;
    first.src = opening.peer;
    connection_of(&first);
}

}  // namespace

tcp_estab_h* watch_from_the_start(void* connection, const sa& peer, tcp_estab_h* on_open) {
    openings[connection] = {peer, *expected_server(), on_open};
    return on_opened;
}

void remember_wire(const sa& peer, const tcp_conn* connection) {
    constexpr size_t most = 1000;
    std::erase_if(wires, [&](const Wire& known) { return sa_cmp(&known.peer, &peer, SA_ALL); });
    if (wires.size() == most) wires.clear();
    wires.push_back({peer, tcp_conn_fd(connection)});
}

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

void connection_has_answered(const sip_msg* answer) {
    if (answer->tp != SIP_TRANSP_UDP) connection_of(answer).has_answered = true;
}

void watch_registration(const std::string& call_id, const sip_msg* acceptance, OnConnectionLost on_lost) {
    const auto is_former = [&](const WatchedRegistration& known) { return known.call_id == call_id; };
    for (auto& [record, connection] : connections) std::erase_if(connection.registrations, is_former);
    if (acceptance->tp == SIP_TRANSP_UDP || !on_lost) return;
    come_back_the_same_way(sip_msg_tcpconn(acceptance));
    connection_of(acceptance).registrations.push_back({call_id, std::move(on_lost)});
}

void stop_listening() {
    stops_listening = true;
    sip_transp_flush(engine::stack());
    stops_listening = false;
}

void keep_needed_connections(const hash* all) {
    if (!stops_listening) return;
    const auto keep = [](le* entry, void*) {
        void* const connection = list_ledata(entry);
        if (mem_nrefs(connection) > 1) needed.push_back(mem_ref(mem_ref(connection)));
        return false;
    };
    hash_apply(all, keep, nullptr);
    end_unneeded(nullptr);
}

void forget_connections() {
    connections.clear();
    wires.clear();
    tmr_cancel(&next_look);
    std::ranges::for_each(std::exchange(needed, {}), give_back);
    forget_ways();
}

}  // namespace zan::sip
