/*
 * Keeps signalling in step with the host's network. A reported address is stored, told to H.323
 * and bound, and then accounts and shared lines register again; IPv4 does this at once, IPv6 after
 * a delay. The first IPv4 address found on an interface also starts a watch, which reconnects when
 * the link comes back. The work of the watch and of a failed socket is posted to the call thread.
 * A changed SIP port takes a path of its own and restarts the stack.
 */
#include "settings/network_changes.h"

#include <arpa/inet.h>

#include <algorithm>
#include <chrono>
#include <cstring>
#include <memory>
#include <string>

#include "accounts/account_settings.h"
#include "accounts/registration.h"
#include "accounts/shared_lines.h"
#include "adapters/protocol/cable.h"
#include "adapters/protocol/local_network.h"
#include "adapters/protocol/protocol_adapter.h"
#include "calls/ending/hang_up.h"
#include "calls/media/engine.h"
#include "common/during_run.h"
#include "common/log.h"
#include "conferences/conferences.h"
#include "config/config_readers.h"
#include "events/service.h"
#include "platform/call_thread/call_thread.h"
#include "service_rights/service_rights.h"
#include "zan_call/config_ids.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// The IPv6 bind that is still waiting. It goes back to 0 when the timer fires.
call_thread::TimerId ipv6_timer = 0;

std::string text(uint32_t ipv4) {
    char buffer[INET_ADDRSTRLEN] = "";
    inet_ntop(AF_INET, &ipv4, buffer, sizeof buffer);
    return buffer;
}

uint32_t number(const uint8_t* bytes) {
    uint32_t value = 0;
    std::memcpy(&value, bytes, sizeof value);
    return ntohl(value);
}

// Both forms are filled from the same bytes, and the two flags say which one counts. IPv6 uses
// only the first byte of the mask. A refusal is logged and doesn't stop the caller.
void tell_h323(const CALL_S_CFG_NET_ADDRESS& address) {
    constexpr uint32_t ipv4 = 0;
    const h323::Ipv4Host old_kind{number(address.address), number(address.mask), number(address.gateway)};
    h323::Ipv6Host new_kind{{}, address.mask[0]};
    std::ranges::copy(address.address, new_kind.address);
    const bool is_ipv4 = address.ip_type == ipv4;
    if (const uint32_t result = signalling::set_h323_local_address(is_ipv4, &old_kind, !is_ipv4, &new_kind);
        result != 0)
        LOG_WARNING("Update local IP to H323 failed![%u]", result);
}

// Accounts and shared lines find their servers again; calls over the old address are lost.
void reconnect(bool changed, bool all_zero) {
    // Where logging out is disabled, this also runs while nobody is logged in.
    if (is_logged_in() || !config::logout_enabled()) {
        if (changed) {
            conferences::end_all();
            end_services_and_calls();
        }
        register_again_on_new_network(changed, all_zero);
        if (watch_shared_lines_again() != 0) LOG_WARNING("process SCA error when net connected!");
    }
    // The media settings are handed over in any case, logged in or not.
    hand_over_media_settings(0);
}

DuringRun<std::unique_ptr<InterfaceWatch>> interfaces;

// Who has no cable for a moment keeps his calls. Servers may have given up the telephone meanwhile.
void look_at_cable() {
    Ipv4Network network;
    get_ipv4_network(&network);
    const bool is_there = network_is_there(network.address);
    // A notice that brings no new link state ends here. A lost link is only remembered; its return
    // reconnects with changed false, which spares the calls.
    if (network.address == 0 || is_there == link_is_up()) return;
    remember_link(is_there);
    if (is_there) reconnect(false, false);
}

void watch_cable(uint32_t address) {
    // An address that no interface has is the client's own affair.
    if (*interfaces || !network_is_there(address)) return;
    *interfaces = std::make_unique<InterfaceWatch>([] { call_thread::post(look_at_cable); });
}

Result ipv4_connected(const CALL_S_CFG_NET_ADDRESS& address) {
    Ipv4Network old, now;
    // The old address has to be read before remember_address replaces it, or the comparison below
    // would find no change.
    get_ipv4_network(&old);
    remember_address(address);
    get_ipv4_network(&now);
    LOG_INFO("OldIPv4=%s,NewIPv4=%s", text(old.address).c_str(), text(now.address).c_str());

    watch_cable(now.address);
    const bool all_zero = now.address == 0;
    // The same address counts as changed while nothing is bound to it, so repeating it tries the
    // bind again. An address of all zeroes never counts as changed, and so is never bound.
    const bool changed = !all_zero && (now.address != old.address || !is_bound_to_ipv4());
    if (changed) tell_h323(address);
    // A failed bind returns before reconnect, so calls and registrations stay untouched.
    if (changed)
        if (const uint32_t result = bind_ipv4(); result != 0) return result;
    reconnect(changed, all_zero);
    return 0;
}

Result ipv6_connected(const CALL_S_CFG_NET_ADDRESS& address) {
    Ipv6Network old;
    get_ipv6_network(&old);
    remember_address(address);
    const bool all_zero = std::ranges::all_of(address.address, [](uint8_t byte) { return byte == 0; });
    if (std::ranges::equal(old.address, address.address) && is_bound_to_ipv6()) {
        reconnect(false, all_zero);
        return 0;
    }

    // A fresh IPv6 address can be bound only after the host has checked that nobody else has it.
    call_thread::stop(ipv6_timer);
    // Stopping the earlier timer lets the latest address win. The lambda holds its own copy,
    // because the caller's reference may be gone two seconds later. The client has its 0 by then,
    // so a failed bind only means that reconnect isn't called.
    ipv6_timer = call_thread::after(std::chrono::seconds(2), [address, all_zero] {
        ipv6_timer = 0;
        tell_h323(address);
        if (bind_ipv6() == 0) reconnect(true, all_zero);
    });
    return 0;
}

}  // namespace

// Every type other than 0 is taken for IPv6.
Result on_network_changed(const CALL_S_CFG_NET_ADDRESS* address) {
    return address->ip_type == 0 ? ipv4_connected(*address) : ipv6_connected(*address);
}

void on_socket_failed() {
    call_thread::post([] { logged(listen_again()); });
}

// The port is stored before the start settings are gathered. The restart happens only if gathering
// them gave 0, while the event goes out either way. An account without settings ends it early,
// with no event.
void on_sip_port_changed(uint32_t account, uint32_t port) {
    SipAccountSettings* settings = config::sip_account(account);
    if (!settings) return;
    settings->sip.port = port;
    auto config = std::make_unique<SipStartSettings>();
    if (!logged(get_sip_start_settings(config.get(), account))) logged(sip::restart(config.get()));
    tell(events::sip_port_changed, port);
}

}  // namespace zan
