#include "network/network_changes.h"

#include <arpa/inet.h>

#include <algorithm>
#include <chrono>
#include <cstring>
#include <memory>
#include <string>

#include "accounts/account_settings.h"
#include "accounts/registration.h"
#include "adapters/protocol/cable.h"
#include "adapters/protocol/local_network.h"
#include "adapters/protocol/protocol_adapter.h"
#include "calls/ending/end_many.h"
#include "calls/media/engine.h"
#include "common/during_run.h"
#include "common/log.h"
#include "conferences/conferences.h"
#include "config/config_readers.h"
#include "events/service.h"
#include "platform/call_thread/call_thread.h"
#include "platform/h323/stack.h"
#include "platform/sip/sip_api.h"
#include "service_rights/service_rights.h"

namespace zan {

namespace {

using namespace std::chrono_literals;

call_thread::TimerId ipv6_timer = 0;

// An address may be known before this host has it.
struct NextTry {
    call_thread::TimerId timer = 0;
    std::chrono::milliseconds pause = 1s;
};
DuringRun<NextTry> next_try;
constexpr std::chrono::milliseconds longest_pause = 60s;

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

void tell_h323(const CALL_S_CFG_NET_ADDRESS& address) {
    constexpr uint32_t ipv4 = 0;
    const h323::Ipv4Host old_kind{number(address.address), number(address.mask), number(address.gateway)};
    h323::Ipv6Host new_kind{{}, address.mask[0]};
    std::ranges::copy(address.address, new_kind.address);
    const bool is_ipv4 = address.ip_type == ipv4;
    if (const uint32_t result = signalling::set_h323_local_address(is_ipv4, &old_kind, !is_ipv4, &new_kind);
        result != 0 && result != uint32_t{h323::no_stack})
        LOG_WARNING("Update local IP to H323 failed![%u]", result);
}

void end_what_ran_over(bool ipv6) {
    if (!is_logged_in() && config::logout_enabled()) return;
    conferences::end_those_over(ipv6);
    end_calls_over(ipv6);
}

DuringRun<call_thread::TimerId> second_try;

// Whoever wants to be reached finds his servers again, or at last. Many a host has its address a moment before it knows
// the way to others.
void reconnect(bool changed, bool all_zero) {
    sip::expect_missed_news();
    register_again_on_new_network(changed, all_zero);
    call_thread::stop(*second_try);
    *second_try = call_thread::after(1s, sip::hurry_waiting_lines);
    hand_over_media_settings(0);
}

DuringRun<std::unique_ptr<InterfaceWatch>> interfaces;
DuringRun<call_thread::TimerId> outage;

// Who has no cable for a moment keeps his calls, and hears nothing of it: a radio may only have changed its station.
// Servers may have given up the telephone meanwhile.
void look_at_cable() {
    const uint32_t address = own_ipv4();
    const bool is_there = network_is_there(address);
    if (address == 0 || is_there == link_is_up()) return;
    remember_link(is_there);
    call_thread::stop(*outage);
    if (is_there) return reconnect(false, false);
    constexpr auto longest_moment = 10s;
    *outage = call_thread::after(longest_moment, [] {
        look_at_cable();  // the telephone may have gone on by another network meanwhile
        if (!link_is_up()) sip::network_has_gone();
    });
}

void watch_cable(uint32_t address) {
    // An address that no interface has is the client's own affair.
    if (*interfaces || !network_is_there(address)) return;
    *interfaces = std::make_unique<InterfaceWatch>([] { call_thread::post(look_at_cable); });
}

Result ipv4_connected(const CALL_S_CFG_NET_ADDRESS& address) {
    const uint32_t old = own_ipv4();
    remember_address(address);
    const uint32_t now = own_ipv4();
    LOG_INFO("OldIPv4=%s,NewIPv4=%s", text(old).c_str(), text(now).c_str());

    watch_cable(now);
    const bool all_zero = now == 0;
    const bool changed = !all_zero && (now != old || !is_bound_to_ipv4());
    if (changed) tell_h323(address);
    if (changed)
        if (const uint32_t result = bind_ipv4(); result != 0) return result;
    if (changed && old != 0 && now != old) end_what_ran_over(false);
    reconnect(changed, all_zero);
    return 0;
}

Result ipv6_connected(const CALL_S_CFG_NET_ADDRESS& address) {
    const Ipv6Address old = own_ipv6(), none{};
    remember_address(address);
    const Ipv6Address now = own_ipv6();
    const bool all_zero = now == none;
    const bool replaces = old != none && now != old;
    if (now == old && is_bound_to_ipv6()) {
        reconnect(false, all_zero);
        return 0;
    }

    // A fresh IPv6 address can be bound only after the host has checked that nobody else has it.
    call_thread::stop(ipv6_timer);
    ipv6_timer = call_thread::after(2s, [address, all_zero, replaces] {
        ipv6_timer = 0;
        tell_h323(address);
        if (bind_ipv6() != 0) return;
        if (replaces) end_what_ran_over(true);
        reconnect(true, all_zero);
    });
    return 0;
}

void try_missing_address() {
    next_try->timer = 0;
    next_try->pause = std::min(2 * next_try->pause, longest_pause);
    const bool had_ipv4 = is_bound_to_ipv4(), had_ipv6 = is_bound_to_ipv6();
    (void)listen_again();  // its failure was told when the address was, and brings the next try
    const bool has_ipv4 = is_bound_to_ipv4(), has_ipv6 = is_bound_to_ipv6();
    if (has_ipv4 && has_ipv6) next_try->pause = NextTry().pause;
    if (has_ipv4 == had_ipv4 && has_ipv6 == had_ipv6) return;

    if (has_ipv4 && !had_ipv4) end_what_ran_over(false);
    if (has_ipv6 && !had_ipv6) end_what_ran_over(true);
    watch_cable(own_ipv4());
    reconnect(true, false);
}

}  // namespace

Result on_network_changed(const CALL_S_CFG_NET_ADDRESS* address) {
    call_thread::stop(next_try->timer);
    next_try->pause = NextTry().pause;
    return address->ip_type == 0 ? ipv4_connected(*address) : ipv6_connected(*address);
}

void on_socket_failed() {
    if (!next_try->timer) next_try->timer = call_thread::after(next_try->pause, try_missing_address);
}

void on_sip_port_changed(uint32_t account, uint32_t port) {
    if (!config::sip_account(account)) return;
    listens_at_port(account, port);
    auto config = std::make_unique<SipStartSettings>();
    if (!logged(get_sip_start_settings(config.get(), account))) logged(sip::restart(config.get()));
    tell(events::sip_port_changed, port);
}

}  // namespace zan
