/*
 * Remembers this host's addresses and the state of its link, and makes the SIP stack listen
 * accordingly. The remember functions only store what they are told; nothing is bound until one of
 * the bind or listen functions is called. Binding reads the stored address back through
 * get_local_address, so a new address has to be remembered first.
 */
#include "adapters/protocol/local_network.h"

#include <algorithm>
#include <cstring>

#include "adapters/protocol/protocol_adapter.h"
#include "common/during_run.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "platform/sip/wire/addresses.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

struct Network {
    uint32_t ipv4 = 0;
    Ipv6Address ipv6{};
    bool link_up = false;
    // Stays true after the link is back, until forget_link_down is called, so a short break isn't
    // missed.
    bool link_went_down = false;  // shared lines renew their subscriptions then
    bool connected = false;
};
DuringRun<Network> network;

Result bind_account(uint32_t account, bool rebind) {
    LocalAddress address;
    get_local_address(account, &address);
    return sip::set_local_address(&address, rebind);
}

// In multi-user mode for every account that is in use. Before the first one is, the main account's settings will do:
// whoever comes finds the telephone listening.
template <typename Work>
Result for_bound_accounts(Work work) {
    // Every enabled account is tried, even after a failure, and the last failure is what the
    // caller gets. If accounts 1 and 3 fail, the result is that of account 3.
    Result result;
    bool any_in_use = false;
    for (uint32_t account = 0; config::has_several_users() && account < sip_line_count; ++account) {
        if (!config::is_account_enabled(account, Protocol::sip)) continue;
        any_in_use = true;
        if (const Result bound = work(account)) result = bound;
    }
    // Without several users the loop doesn't run at all, so account 0 is bound alone.
    return any_in_use ? result : work(0);
}

IpAddress wanted_ipv4() {
    IpAddress address;
    // Copied byte by byte, as the number is already in network order.
    std::memcpy(address.address, &network->ipv4, sizeof network->ipv4);
    return address;
}

IpAddress wanted_ipv6() {
    IpAddress address{.family = 1};
    std::ranges::copy(network->ipv6, address.address);
    return address;
}

Result told(uint32_t result, const IpAddress& address) {
    // An answer of 0 isn't enough: the stack must also say that it is reached at this very
    // address. If it doesn't, the caller gets an error, whatever the result was.
    if (result == 0 && sip::is_reached_at(address)) return 0;
    LOG_ERROR("SIP can't listen at %s yet, 0x%x: does this machine have that address?",
              sip::address_text(address).c_str(), result);
    return CALL_E_ERR_ERROR;
}

}  // namespace

uint32_t own_ipv4() { return network->ipv4; }
Ipv6Address own_ipv6() { return network->ipv6; }
bool network_is_connected() { return network->connected; }
bool link_was_down() { return network->link_went_down; }
bool link_is_up() { return network->link_up; }
void forget_link_down() { network->link_went_down = false; }

bool is_bound_to_ipv4() { return sip::is_reached_at(wanted_ipv4()); }
bool is_bound_to_ipv6() { return sip::is_reached_at(wanted_ipv6()); }

void remember_address(const CALL_S_CFG_NET_ADDRESS& address) {
    // A new address is taken as proof that the link is up. The mark of an earlier break is left
    // for its reader.
    network->link_up = network->connected = true;
    if (address.ip_type == 0) {
        std::memcpy(&network->ipv4, address.address, sizeof network->ipv4);
    } else {
        // Any type other than 0 is stored as IPv6, and the IPv4 address is kept beside it.
        network->ipv6 = std::to_array(address.address);
    }
}

void remember_link(bool is_up) {
    LOG_INFO("%s", is_up ? "Link up" : "Link down");
    network->link_up = is_up;
    if (!is_up) network->link_went_down = true;
}

Result bind_ipv4() {
    const uint32_t result = for_bound_accounts([](uint32_t account) { return bind_account(account, false); });
    return told(result, wanted_ipv4());
}

Result bind_ipv6() {
    const uint32_t result = bind_account(0, false);
    return told(result, wanted_ipv6());
}

Result listen_on_local_address(uint32_t account, bool rebind) {
    const uint32_t result = bind_account(account, rebind);
    if (result != 0) LOG_ERROR("bind failed!");
    // Only the stack's result counts here; the address isn't checked as it is in bind_ipv4.
    return result;
}

Result listen_again() {
    return for_bound_accounts([](uint32_t account) { return bind_account(account, false); });
}

Result stop_listening() {
    // A record with nothing filled in, sent with rebind set, takes the place of the earlier one.
    const LocalAddress nowhere;
    return sip::set_local_address(&nowhere, true);
}

}  // namespace zan
