#include "settings/network_changes.h"

#include <arpa/inet.h>

#include <algorithm>
#include <chrono>
#include <cstring>
#include <string>

#include "absent/conference.h"
#include "accounts/account_settings.h"
#include "accounts/registration.h"
#include "accounts/shared_lines.h"
#include "adapters/protocol/local_network.h"
#include "adapters/protocol/protocol_adapter.h"
#include "calls/ending/hang_up.h"
#include "calls/media/engine.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "events/service.h"
#include "platform/call_thread/call_thread.h"
#include "service_rights/service_rights.h"
#include "zan_call/config_ids.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

call_thread::TimerId ipv6_timer = 0;

std::string text(uint32_t ipv4) {
    char buffer[INET_ADDRSTRLEN] = "";
    inet_ntop(AF_INET, &ipv4, buffer, sizeof buffer);
    return buffer;
}

uint32_t number(const uint8_t* bytes) {
    uint32_t value = 0;
    std::memcpy(&value, bytes, sizeof value);
    return value;
}

void tell_h323(const CALL_S_CFG_NET_ADDRESS& address) {
    constexpr uint32_t ipv4 = 0;
    const PA_S_H323_IPV4 old_kind{number(address.address), number(address.mask), number(address.gateway)};
    PA_S_H323_IPV6 new_kind{{}, address.mask[0]};
    std::ranges::copy(address.address, new_kind.address);
    const bool is_ipv4 = address.ip_type == ipv4;
    if (const uint32_t result = PA_SetH323LocalAddr(is_ipv4, &old_kind, !is_ipv4, &new_kind); result != 0)
        LOG_WARNING("Update local IP to H323 failed![%u]", result);
}

// Accounts and shared lines find their servers again; calls over the old address are lost.
uint32_t reconnect(bool changed, bool all_zero) {
    if (ServiceRightIsLoggedIn() || !CallConfigGetEnableLogout()) {
        if (changed) {
            CallConfEndAllServerConf(0);
            CallServiceClearAll();
        }
        CallAccountReRegisterOnNetConnected(changed, all_zero);
        if (CallServiceSCAProcessNetConnected() != 0) LOG_WARNING("process SCA error when net connected!");
    }
    return CallBasicConfigMedia(0);
}

uint32_t ipv4_connected(const CALL_S_CFG_NET_ADDRESS& address) {
    Ipv4Network old, now;
    CallMainGetIPV4NetInfo(&old);
    remember_address(address);
    CallMainGetIPV4NetInfo(&now);
    LOG_INFO("OldIPv4=%s,NewIPv4=%s", text(old.address).c_str(), text(now.address).c_str());

    const bool all_zero = now.address == 0;
    const bool changed = !all_zero && (now.address != old.address || !is_bound_to_ipv4());
    if (changed) tell_h323(address);
    // A tunnel has to be built again even when the address stays.
    if (changed || CallConfigSipTransModeIsUseTunl())
        if (const uint32_t result = bind_ipv4(); result != 0) return result;
    return reconnect(changed, all_zero);
}

uint32_t ipv6_connected(const CALL_S_CFG_NET_ADDRESS& address) {
    Ipv6Network old;
    CallMainGetIPV6NetInfo(&old);
    remember_address(address);
    const bool all_zero = std::ranges::all_of(address.address, [](uint8_t byte) { return byte == 0; });
    if (std::ranges::equal(old.address, address.address) && is_bound_to_ipv6()) return reconnect(false, all_zero);

    // A fresh IPv6 address can be bound only after the host has checked that nobody else has it.
    call_thread::stop(ipv6_timer);
    ipv6_timer = call_thread::after(std::chrono::seconds(2), [address, all_zero] {
        ipv6_timer = 0;
        tell_h323(address);
        if (bind_ipv6() == 0) reconnect(true, all_zero);
    });
    return 0;
}

}  // namespace

uint32_t CallMainProcessNetConnected(const CALL_S_CFG_NET_ADDRESS* address) {
    return address->ip_type == 0 ? ipv4_connected(*address) : ipv6_connected(*address);
}

uint32_t CallMainOnSocketRecvFail() {
    call_thread::post([] { CallMainRebindLocalAddr(); });
    return 0;
}

uint32_t CallMainOnSipPortChange(uint32_t account, uint32_t port) {
    SipAccountSettings* settings = CallConfigGetSipAccount(account);
    if (!settings) return CALL_E_ERR_SIPID_NOEXIST;
    settings->sip.port = port;
    auto config = std::make_unique<SIP_S_CONFIG>();
    CallAccountGetSipCfg(config.get(), account);
    SIP_ReConfigSipCfg(config.get());
    return tell(events::sip_port_changed, port);
}

}  // namespace zan
