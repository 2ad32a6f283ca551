/*
 * Follows each connection from its opening to its end, under the library's record of it. An
 * opening waits in one table until on_opened has checked the server's certificate; then the
 * connection enters the other table, where a keepalive reports its end to on_end. From there the
 * news goes to the engine and, by way of the call thread, to the registrations accepted on it.
 */
#include "platform/sip/wire/connections.h"

#include <unordered_map>
#include <vector>

#include "platform/call_thread/call_thread.h"
#include "platform/sip/wire/certificate_check.h"
#include "platform/sip/wire/engine.h"
#include "platform/sip/wire/needed_connections.h"
#include "platform/sip/wire/silent_connections.h"
#include "platform/sip/wire/way_back.h"

namespace zan::sip {

namespace {

struct WatchedRegistration {
    std::string call_id;
    OnConnectionLost on_lost;
};

// An entry without a keepalive is either new or already closed, and connection_of relies on that.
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
    tcp_close_h* on_close;
};

// By the library's record of each; the next one there takes its place.
std::unordered_map<void*, Opening> openings;
std::unordered_map<void*, Connection> connections;

// The entry leaves the table first but lives until this returns, so its peer and registrations can
// still be read while the record is free for another connection.
void on_end(int error, void* context) {
    const auto ended = connections.extract(context);
    const Connection& connection = ended.mapped();
    if (error == ETIMEDOUT) look_for_another_way(connection.peer);
    engine::on_connection_end(connection.peer, connection.has_answered, error);
    const bool by_us = error == EBADMSG || error == EOVERFLOW;
    // The callback is copied, since the registration is gone before the call thread gets to it.
    for (const WatchedRegistration& registration : connection.registrations)
        call_thread::post([on_lost = registration.on_lost, by_us] { on_lost(by_us); });
}

// Finds or starts the watch on the connection that a message came by. Dead entries go first, so
// that a reused record doesn't inherit the answers and registrations of its predecessor.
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
    // The check comes before on_open, so a server with the wrong certificate is reported as a
    // failed connection and gets nothing from the opener.
    if (!may_answer_at(opening.peer, opening.server_name)) return opening.on_close(ECONNABORTED, connection);
    remember_server(opening.peer, opening.server_name);
    opening.on_open(connection);
    // No message has come yet, so a bare one carries what the watch needs: the transport, the
    // record and the far end.
    sip_msg first{};
    first.tp = SIP_TRANSP_TCP;
    first.sock = connection;
    first.src = opening.peer;
    connection_of(&first);
}

}  // namespace

tcp_estab_h* watch_from_the_start(void* connection, const sa& peer, const std::string& server_name,
                                  tcp_estab_h* on_open, tcp_close_h* on_close) {
    openings[connection] = {peer, server_name, on_open, on_close};
    return on_opened;
}

void connection_has_answered(const sip_msg* answer) {
    if (answer->tp != SIP_TRANSP_UDP) connection_of(answer).has_answered = true;
}

// A Call-ID is watched on one connection at most: the former watch goes first, even if the new
// acceptance came by UDP or on_lost is empty, and then none takes its place.
void watch_registration(const std::string& call_id, const sip_msg* acceptance, OnConnectionLost on_lost) {
    const auto is_former = [&](const WatchedRegistration& known) { return known.call_id == call_id; };
    for (auto& [record, connection] : connections) std::erase_if(connection.registrations, is_former);
    if (acceptance->tp == SIP_TRANSP_UDP || !on_lost) return;
    come_back_the_same_way(sip_msg_tcpconn(acceptance));
    connection_of(acceptance).registrations.push_back({call_id, std::move(on_lost)});
}

void forget_connections() {
    connections.clear();
    forget_wires();
    forget_needed_connections();
    forget_ways();
}

}  // namespace zan::sip
