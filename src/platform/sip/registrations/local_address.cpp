/*
 * Decides at which addresses and ports the telephone listens, opens the sockets there and has the
 * lines register anew when that changes. The wanted state is first worked out in full beside the
 * present one, from the host's addresses, the settings and the ports that are free; only if the
 * ports can be had does it replace the shared listening record. Addresses whose sockets fail to
 * open afterwards are taken out of that record again, and call control is told.
 */
#include "platform/sip/registrations/local_address.h"

#include <algorithm>
#include <utility>

#include "common/log.h"
#include "platform/signalling/signalling_events.h"
#include "platform/sip/registrations/registration.h"
#include "platform/sip/sip_api.h"
#include "platform/sip/wire/addresses.h"
#include "platform/sip/wire/datagram_sockets.h"
#include "platform/sip/wire/own_address.h"
#include "platform/sip/wire/settings.h"

namespace zan::sip {

namespace {

std::string every_address_like(const std::string& address) { return is_ipv6(address) ? "::" : "0.0.0.0"; }

std::vector<std::string> every_address_like(std::vector<std::string> addresses) {
    for (std::string& address : addresses) address = every_address_like(address);
    return addresses;
}

bool listens_at(const std::string& address) {
    return std::ranges::count(listening.addresses, address) != 0 ||
           std::ranges::count(listening.addresses, every_address_like(address)) != 0;
}

// What the stack itself holds is free for it.
bool is_available(const std::string& address, uint16_t port, bool stream) {
    const bool is_every_address = address == every_address_like(address);
    // Our own sockets would make a port look taken, though listen_again is about to replace them.
    // For streams both the TCP and the TLS port are ours.
    const bool ours = (listens_at(address) || (is_every_address && !listening.addresses.empty())) &&
                      (stream ? port == listening.tcp_port || port == listening.tls_port : port == listening.port);
    return ours || is_port_free(address, port, stream) || (!stream && still_answers_at(address, port));
}

// A network may be there later than its address is known, or be gone before anybody says so.
std::vector<std::string> on_this_host(const std::vector<std::string>& addresses) {
    std::vector<std::string> found;
    // A free port of 0 means that nothing can be opened at the address now.
    std::ranges::copy_if(addresses, std::back_inserter(found),
                         [](const std::string& address) { return free_port(address, false) != 0; });
    return found;
}

void tell_of_missing_address() {
    call_thread::post([] { call_control.sockets_failed(); });
}

void open_sockets() {
    listen_on(listening, [tried = listening](const std::vector<std::string>& failed) {
        // A report on sockets that have been replaced since must not change the newer record.
        if (tried != listening) return;
        std::erase_if(listening.addresses,
                      [&](const std::string& address) { return std::ranges::count(failed, address) != 0; });
        // It may be one of these that somebody else has.
        if (listening.addresses.empty()) listening.tcp_port = listening.tls_port = 0;
        call_control.sockets_failed();
    });
}

// The first port from the wanted one on that suits; 0 when it must be exactly this one, and is taken.
template <typename Suits>
uint16_t choose_port(uint16_t wanted, bool may_move, Suits suits) {
    constexpr int tries = 100;
    // From 5060 on that is up to 5159. The counter is an int, so it can pass 65535 and end the
    // loop instead of wrapping to 0.
    for (int port = wanted; port < wanted + (may_move ? tries : 1) && port <= 0xFFFF; ++port)
        if (suits(static_cast<uint16_t>(port))) return static_cast<uint16_t>(port);
    return 0;
}

// Those that are free at the first address; 0 for one that must be there, and is taken.
void choose_ports(Listening& wanted) {
    const LocalAddress& record = settings.local_address;
    const std::string address = wanted.addresses.front();
    // Both protocols listen at the same port, or a Contact without a transport would lead nowhere.
    wanted.port = choose_port(record.port ? record.port : 5060, record.port_adaptive, [&](uint16_t port) {
        return is_available(address, port, false) && (!record.tcp_listen || is_available(address, port, true));
    });
    // A port already held is kept, unless UDP has just been given the same number; then any free
    // one will do.
    const auto kept_or_new = [&](uint16_t now) { return now && now != wanted.port ? now : free_port(address, true); };
    wanted.tcp_port = record.tcp_listen ? wanted.port : kept_or_new(listening.tcp_port);
    wanted.tls_port =
        record.tls_port_set
            ? choose_port(record.tls_port, record.port_adaptive,
                          [&](uint16_t port) { return port != wanted.tcp_port && is_available(address, port, true); })
            : kept_or_new(listening.tls_port);
}

// The others only where the same ports are free.
void leave_out_taken_addresses(Listening& wanted) {
    const std::string first = wanted.addresses.front();
    // The ports were chosen at the first address, so that one stays without being asked again.
    std::erase_if(wanted.addresses, [&](const std::string& other) {
        return other != first &&
               !(is_available(other, wanted.port, false) && is_available(other, wanted.tcp_port, true) &&
                 is_available(other, wanted.tls_port, true));
    });
}

}  // namespace

Result listen_again(bool even_if_unchanged) {
    const LocalAddress& record = settings.local_address;
    const std::vector<std::string> told = own_addresses();
    if (told.empty()) {
        // With no address left the empty record is passed on once; a second call finds it empty
        // already and does nothing.
        if (!std::exchange(listening, {}).addresses.empty()) open_sockets();
        return done;
    }

    Listening wanted;
    wanted.addresses = record.all_zero_address ? every_address_like(told) : on_this_host(told);
    if (wanted.addresses.empty()) {
        tell_of_missing_address();
        return done;  // it holds as soon as one of them is there
    }
    wanted.local_address = record.all_zero_address ? std::string() : wanted.addresses.front();
    // The field has six bits: 46 stays 46, and 110 becomes 46 as well.
    wanted.dscp = settings.dscp & 0x3F;
    wanted.tls = settings.tls;
    choose_ports(wanted);
    if (!wanted.port || !wanted.tls_port) {
        LOG_ERROR("SIP port %u or %u is in use", record.port, record.tls_port);
        // The old sockets stay as they are; the address is only missing if they don't cover it.
        if (!listens_at(wanted.addresses.front())) tell_of_missing_address();
        return port_in_use;
    }
    leave_out_taken_addresses(wanted);
    if (wanted.addresses.size() < told.size()) tell_of_missing_address();
    if (wanted == listening && !even_if_unchanged) return done;

    const bool moved = record.port && wanted.port != record.port && wanted.port != listening.port;
    // open_sockets works from this record, so it is replaced first; the lines register last, when
    // the new sockets have been asked for.
    listening = wanted;
    open_sockets();
    if (moved) call_thread::post([port = wanted.port] { call_control.port_changed(0, port); });
    register_again();
    return done;
}

Result set_local_address(const LocalAddress* address, bool rebind) {
    if (!address) return no_record;
    if (!is_running()) return not_running;
    const LocalAddress before = std::exchange(settings.local_address, *address);
    const Result result = listen_again(rebind);
    // A setting that failed must not linger, or the next listen_again would try it anew.
    if (result) settings.local_address = before;
    return result;
}

bool will_listen_soon() {
    return listening.addresses.empty() && settings.local_address.port_adaptive &&
           !on_this_host(own_addresses()).empty();
}

bool is_port_taken(uint16_t port) {
    return std::ranges::any_of(listening.addresses, [port](const std::string& address) {
        return !is_available(address, port, false) ||
               (settings.local_address.tcp_listen && !is_available(address, port, true));
    });
}

bool is_reached_at(const IpAddress& address) {
    const std::string text = address_text(address);
    // An address without a text counts as reached.
    return text.empty() || listens_at(text);
}

}  // namespace zan::sip
