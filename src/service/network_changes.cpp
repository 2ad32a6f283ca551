// The host's address changes, or its network goes and comes back.

#include <arpa/inet.h>

#include <algorithm>
#include <chrono>
#include <cstring>
#include <string>

#include "accounts/accounts.h"
#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_media.h"
#include "calls/call_services.h"
#include "common/log.h"
#include "conference/conference.h"
#include "config/config_readers.h"
#include "events/events.h"
#include "messages/call_thread.h"
#include "service/network_addresses.h"
#include "service_rights/service_rights.h"
#include "zan_call/config_ids.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// What is known of the host's network between events. The addresses let the next event see whether
// anything changed; the bound flags tell whether the last binding succeeded.
struct Network {
    Ipv4Network ipv4;
    Ipv6Network ipv6;
    bool link_up = false;
    bool link_went_down = false;  // shared lines renew their subscriptions then
    bool connected = false;
    bool ipv4_bound = false, ipv6_bound = false;
    // Not zero while a new IPv6 address waits to be bound.
    call_thread::TimerId ipv6_timer = 0;
};
Network network;

uint32_t bind_account(uint32_t account, uint32_t rebind) {
    LocalAddress address;
    // The address is read from the configuration at each call; the records in `network` play no
    // part in binding.
    CallConfigGetLocalAddrInfo(account, &address);
    return PA_SetSipLocalAddr(account, &address, rebind);
}

// Every account that is in use has its own sockets in multi-user mode.
template <typename Work>
uint32_t for_bound_accounts(Work work) {
    if (!CallConfigIsMutiUsed()) return work(0);
    // One failure doesn't keep the other accounts from being bound. If accounts 1 and 3 fail, the
    // result is that of account 3.
    uint32_t result = 0;
    for (uint32_t account = 0; account < account_count; ++account)
        if (CallConfigIsAccountEnable(account, protocol_sip))
            if (const uint32_t bound = work(account); bound != 0) result = bound;
    return result;
}

uint32_t bind_ipv4() {
    const uint32_t result = for_bound_accounts([](uint32_t account) { return bind_account(account, 0); });
    // After a failure the flag stays false, so the next connected event binds again even if it
    // brings the same address.
    network.ipv4_bound = result == 0;
    if (result == 0) return 0;
    LOG_ERROR("After IP changed,PA_SetSipLocalAddr Error:0x%x", result);
    return CALL_E_ERR_ERROR;
}

uint32_t bind_ipv6() {
    const uint32_t result = bind_account(0, 0);
    network.ipv6_bound = result == 0;
    if (result == 0) return 0;
    LOG_ERROR("After IP changed,TptdReConfigServer Error:0x%x", result);
    return CALL_E_ERR_ERROR;
}

std::string text(uint32_t ipv4) {
    char buffer[INET_ADDRSTRLEN] = "";
    inet_ntop(AF_INET, &ipv4, buffer, sizeof buffer);
    return buffer;
}

void tell_h323(const CALL_S_CFG_NET_ADDRESS& address) {
    CALL_S_IF_INFO interface {};
    interface.family = address.ip_type;
    std::ranges::copy(address.address, interface.address);
    std::memcpy(&interface.mask, address.mask, sizeof interface.mask);
    std::memcpy(&interface.gateway, address.gateway, sizeof interface.gateway);
    // For IPv6 the first byte of the mask field holds the prefix length; ipv6_connected() reads it
    // the same way.
    interface.prefix_length = address.mask[0];
    if (const uint32_t result = CallServiceUpdateLocalIP2H323(&interface); result != 0)
        LOG_WARNING("Update local IP to H323 failed![%u]", result);
}

// Accounts and shared lines find their servers again; calls over the old address are lost.
uint32_t reconnect(bool changed, bool all_zero) {
    // Without a login, and with logout enabled, nothing is registered and only the media is
    // configured.
    if (ServiceRightIsLoggedIn() || !CallConfigGetEnableLogout()) {
        if (changed) {
            // Conferences and calls end before the accounts register again over the new address.
            CallConfEndAllServerConf(0);
            CallServiceClearAll();
        }
        CallAccountReRegisterOnNetConnected(changed, all_zero);
        if (CallServiceSCAProcessNetConnected() != 0) LOG_WARNING("process SCA error when net connected!");
    }
    return CallBasicConfigMedia(0);
}

uint32_t ipv4_connected(const CALL_S_CFG_NET_ADDRESS& address) {
    // Kept before the copy below overwrites it; the comparison needs both.
    const uint32_t old = network.ipv4.address;
    std::memcpy(&network.ipv4.address, address.address, sizeof network.ipv4.address);
    std::memcpy(&network.ipv4.mask, address.mask, sizeof network.ipv4.mask);
    std::memcpy(&network.ipv4.gateway, address.gateway, sizeof network.ipv4.gateway);
    LOG_INFO("OldIPv4=%s,NewIPv4=%s", text(old).c_str(), text(network.ipv4.address).c_str());

    const bool all_zero = network.ipv4.address == 0;
    const bool changed = !all_zero && (network.ipv4.address != old || !network.ipv4_bound);
    if (changed) tell_h323(address);
    // A tunnel has to be built again even when the address stays.
    if (changed || CallConfigSipTransModeIsUseTunl())
        if (const uint32_t result = bind_ipv4(); result != 0) return result;
    // Reached only when no binding was needed or it succeeded. A tunnel built again at an
    // unchanged address passes changed as false, so calls are kept.
    return reconnect(changed, all_zero);
}

uint32_t ipv6_connected(const CALL_S_CFG_NET_ADDRESS& address) {
    // Has to be compared before the new address is copied over the old one.
    const bool same = std::ranges::equal(network.ipv6.address, address.address);
    std::ranges::copy(address.address, network.ipv6.address);
    std::ranges::copy(address.gateway, network.ipv6.gateway);
    network.ipv6.prefix = address.mask[0];
    const bool all_zero = std::ranges::all_of(address.address, [](uint8_t byte) { return byte == 0; });
    if (same && network.ipv6_bound) return reconnect(false, all_zero);

    // A fresh IPv6 address can be bound only after the host has checked that nobody else has it.
    call_thread::stop(network.ipv6_timer);
    // The closure holds its own copy of the address, because the caller's record may be gone after
    // two seconds. As a waiting timer is stopped first, of several events in quick succession only
    // the last one binds.
    network.ipv6_timer = call_thread::after(std::chrono::seconds(2), [address, all_zero] {
        network.ipv6_timer = 0;
        tell_h323(address);
        if (bind_ipv6() == 0) reconnect(true, all_zero);
    });
    // Zero says only that the binding is planned. If it fails later, bind_ipv6() logs it and no
    // caller learns of it.
    return 0;
}

}  // namespace

void CallMainGetIPV4NetInfo(Ipv4Network* record) { *record = network.ipv4; }
void CallMainGetIPV6NetInfo(Ipv6Network* record) { *record = network.ipv6; }
uint32_t CallMainGetNetConnectedFlag() { return network.connected; }
uint32_t CallMainGetLinkUpFlag() { return network.link_up; }
// Stays set when the link comes back, until CallMainClearLinkDownFlag() or forget_network() resets
// it.
uint32_t CallMainGetLinkDownFlag() { return network.link_went_down; }
void CallMainClearLinkDownFlag() { network.link_went_down = false; }

void forget_network() {
    // Must come before the reset, which loses the timer's id.
    call_thread::cancel(network.ipv6_timer);
    network = {};
}

uint32_t CallMainProcessNetConnected(const CALL_S_CFG_NET_ADDRESS* address) {
    network.link_up = true;
    network.connected = true;
    // Type 0 is IPv4, and any other value is taken for IPv6. The address must not be null.
    return address->ip_type == 0 ? ipv4_connected(*address) : ipv6_connected(*address);
}

uint32_t CallMainProcessCableConnected() {
    LOG_INFO("Link up");
    network.link_up = true;
    return 0;
}

uint32_t CallMainProcessCableDisConnected() {
    LOG_INFO("Link down");
    network.link_up = false;
    // With both flags cleared, the next connected event binds again, even for an unchanged
    // address.
    network.ipv4_bound = network.ipv6_bound = false;
    network.link_went_down = true;
    return 0;
}

uint32_t CallMainSetLocalAddr(uint32_t account, uint32_t rebind) {
    const uint32_t result = bind_account(account, rebind);
    if (result != 0) LOG_ERROR("bind failed!");
    // A failure clears both flags, so the next connected event of either family tries again.
    network.ipv4_bound = network.ipv6_bound = result == 0;
    return result;
}

uint32_t CallMainRebindLocalAddr() {
    return for_bound_accounts([](uint32_t account) { return CallMainSetLocalAddr(account, 1); });
}

uint32_t CallMainStopLocalServer() {
    const LocalAddress nowhere;
    // Cleared so that a later connected event with the same address isn't taken for one already
    // bound.
    network.ipv4_bound = network.ipv6_bound = false;
    return PA_SetSipLocalAddr(0, &nowhere, 1);
}

uint32_t CallMainOnSocketRecvFail() {
    // The binding runs later as work of the call thread; the zero returned here doesn't tell its
    // result.
    call_thread::post([] { CallMainRebindLocalAddr(); });
    return 0;
}

uint32_t CallMainOnSipPortChange(uint32_t account, uint32_t port) {
    SipAccountSettings* settings = CallConfigGetSipAccount(account);
    if (!settings) return CALL_E_ERR_SIPID_NOEXIST;
    // Stored before the configuration is gathered below, so that the gathering can find the new
    // port.
    settings->sip.port = port;
    auto config = std::make_unique<PA_S_CONFIG>();
    CallAccountGetSipCfg(config.get(), account);
    PA_ReConfigSipCfg(config.get());
    return CALL_NotifySipPortChange(port);
}

}  // namespace zan
