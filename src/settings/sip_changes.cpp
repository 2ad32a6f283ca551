/*
 * Carries changed SIP settings to the stack, the registrations and the subscriptions. The judges
 * only accept or refuse a value and change nothing, while the functions that get both before and
 * now compare the two to see whether there is work to do. Moving the SIP port or changing the
 * transport also asks for a new registration, through follow_wish_later or register_between_calls.
 * The settings have to be written before push_line is called, as it gets an account number and no
 * value. Several functions dereference the account's settings without a test, so the account must
 * exist.
 */
#include "settings/sip_changes.h"

#include <algorithm>
#include <cstring>
#include <functional>
#include <utility>
#include <vector>

#include "accounts/account_settings.h"
#include "accounts/registration.h"
#include "accounts/subscriptions.h"
#include "adapters/protocol/local_network.h"
#include "adapters/protocol/protocol_adapter.h"
#include "common/calls_of_account.h"
#include "common/log.h"
#include "settings/line_push.h"

namespace zan {

namespace {

// A switch takes effect at once for a registered account, else with its next registration.
Result change_subscription(uint32_t account, SubscribedEvent event, bool before, bool now) {
    // The state is asked for before the switch is compared, so a failed query gives 1 even when
    // nothing was switched.
    RegistrationState state{};
    if (const uint32_t result = get_registration_state(account, Protocol::sip, &state); result != 0) {
        LOG_ERROR("CallAccountGetRegisterState accountID:%u fail, ret:%u", account, result);
        return 1;
    }
    if (state != RegistrationState::registered || before == now) return 0;
    if (now)
        subscribe_later(account, event, by_subscribe);
    else
        logged(sip::unsubscribe(account, event, true));
    return 0;
}

// A line without a transport of its own speaks as the first one does.
void for_lines_like(uint32_t account, const std::function<void(uint32_t line)>& work) {
    work(account);
    // The condition on main_account ends the loop at once for any other account, which then has
    // only itself worked on. For main_account the enabled lines whose transport_mode is 0 follow;
    // a line with a mode of its own is passed over.
    for (uint32_t line = 1; account == main_account && line < account_count; ++line) {
        const SipAccountSettings& other = *config::sip_account(line);
        if (other.account.enabled && !other.sip.transport_mode) work(line);
    }
}

}  // namespace

// A taken port is refused only for an account that may not move to another one. With
// listen_port_adaptive the stack isn't even asked.
Result judge_sip_port(uint32_t account, const void* value) {
    uint32_t port = 0;
    put(port, value);
    const bool may_move = config::sip_account(account)->sip.listen_port_adaptive;
    if (may_move || !sip::is_port_taken(static_cast<uint16_t>(port))) return 0;
    return sip::port_in_use;
}

// A logged-out account listens on the new port at once; any other one skips that step and leaves
// the move to follow_wish_later. When listening fails, the old port is put back before
// follow_wish_later is called, so the registration isn't made with the port that failed.
Result move_sip_port(uint32_t account, uint32_t before, uint32_t now) {
    if (before == now) return 0;
    const Result result = is_logged_out(account, Protocol::sip) ? listen_on_local_address(account, false) : Result();
    if (result) config::sip_account(account)->sip.port = before;
    follow_wish_later(account, Protocol::sip);
    return result;
}

Result move_tls_port(uint32_t account, uint32_t before, uint32_t now) {
    // A port that was never set is chosen by the stack: the first one counts even when it is the usual one.
    bool& set = config::sip_account(account)->sip.tls_port_set;
    // With 5061 stored and 5061 written, the first call goes on to listen because tls_port_set is
    // still false, and the second one stops here.
    if (before == now && set) return 0;
    set = true;
    const Result result = listen_on_local_address(account, false);
    if (result) config::sip_account(account)->sip.tls_port = before;
    return result;
}

Result judge_transport(uint32_t account, const void* value) {
    uint32_t wanted = 0;
    put(wanted, value);
    constexpr uint32_t through_vpn_gateway = 4;
    if (wanted != through_vpn_gateway) return 0;
    // Without it all that is said would go out in the clear.
    LOG_ERROR("account %u: there is no VPN gateway to go through", account);
    return CALL_E_ERR_OPERATION_ERROR;
}

Result change_transport(uint32_t account, const void* value) {
    uint32_t wanted = 0;
    put(wanted, value);
    const uint32_t before = config::transport_mode(account);
    // Stored even when the number equals the mode read above: a line that had 0 and followed the
    // main account then has a mode of its own, and for_lines_like passes it over from now on.
    config::sip_account(account)->sip.transport_mode = wanted;
    if (before == wanted) return 0;
    for_lines_like(account, [account](uint32_t line) {
        if (is_logged_out(line, Protocol::sip)) {
            // SIP looks its servers up by transport, so answers found for the old one may not suit
            // the new one. They are dropped before the server choice is handed over again.
            sip::clear_dns_cache();
            SipServerChoice manner;
            if (get_sip_server_choice(line, &manner) == 0) logged(sip::set_server_choice(line, &manner));
        }
        // Whoever talks on another line than the one that is set isn't cut off.
        if (line == account || account_is_idle(line))
            follow_wish_later(line, Protocol::sip);
        else
            register_between_calls(line);
    });
    return 0;
}

// Answers with config::transport_mode and not with the stored field, the same reading that
// change_transport compares against.
Result get_transport(uint32_t account, Buffer out) {
    return config::sip_account(account) ? take_number(config::transport_mode(account), out) : CALL_E_ERR_PARAM_ERROR;
}

// A failed push is only logged, so the remaining lines still get theirs and the result stays 0.
Result push_way_over_tls(uint32_t account) {
    for_lines_like(account, [](uint32_t line) { logged(push_line(line)); });
    return 0;
}

Result listen_anew(uint32_t account, bool before, bool now) {
    if (before == now) return 0;
    LocalAddress address;
    get_local_address(account, &address);
    return sip::set_local_address(&address, false);
}

// The path must not be null, as its first character is read. An empty one gives the parameter
// error, and a refusal by the stack becomes the certificate error whatever number the stack gave.
Result use_root_certificate(const char* path) {
    if (!*path) {
        LOG_ERROR("SIP_SetTlsRootCert fail path is null!");
        return CALL_E_ERR_PARAM_ERROR;
    }
    if (sip::set_tls_root_certificate(path) == 0) return 0;
    LOG_ERROR("PA_SetTlsRootCert fail !");
    return CALL_E_ERR_TLS_ROOT_CERT_ERROR;
}

// At most 20 entries are read: a count of 25 gives 20, a count of 3 gives 3. An entry that isn't
// an IP address is left out with a warning and doesn't stop the others. If none remain, the stack
// still gets the list, with length 0.
Result trust_addresses(const CALL_S_CFG_TRUST_LIST* list) {
    std::vector<IpAddress> addresses;
    for (const CALL_S_CFG_TRUST_ADDRESS& entry : std::span(list->entries).first(std::min<size_t>(list->count, 20))) {
        const std::string text(text_of(entry.address));
        IpAddress address;
        if (read_address(text.c_str(), address))
            addresses.push_back(address);
        else
            LOG_WARNING("a trusted sender needs an IP address: %s", text.c_str());
    }
    logged(sip::set_trusted_addresses(addresses.data(), static_cast<uint32_t>(addresses.size())));
    return 0;
}

// Only mode 1 gives 1; 0, 2 and all other numbers give 0.
Result compare_codecs(uint32_t mode) {
    sip::set_codec_choice(mode == 1 ? 1 : 0);
    return 0;
}

Result push_main_account(uint32_t) {
    SipAccount account;
    if (const uint32_t result = get_sip_account(0, &account); result != 0) {
        LOG_ERROR("CallAccountGetAccount fail");
        return result;
    }
    const uint32_t result = sip::set_account(0, &account, false);
    if (result != 0) LOG_ERROR("PA_SetSipAccount fail");
    return result;
}

// The line is pushed first, so that the refreshed subscriptions can go out with the changed
// values.
Result subscribe_again(uint32_t account) {
    logged(push_line(account));
    refresh_subscriptions_later(account);
    return 0;
}

Result subscribe_presence(bool on, uint32_t account) {
    if (on) logged(subscribe(account, event_online, by_subscribe));
    return 0;
}

Result subscribe_auth_type(bool, uint32_t account) {
    logged(subscribe(account, event_authentication_type, by_subscribe));
    return 0;
}

// The line is pushed even if the switch hasn't moved or the account isn't registered; those tests
// are made afterwards, in change_subscription, and concern the subscription alone.
Result change_registration_subscription(uint32_t account, bool before, bool now) {
    logged(push_line(account));
    return change_subscription(account, event_registration, before, now);
}

Result change_service_right_subscription(uint32_t account, bool before, bool now) {
    return change_subscription(account, event_service_rights, before, now);
}

Result change_ua_profile_subscription(uint32_t account, bool before, bool now) {
    return change_subscription(account, event_user_agent_profile, before, now);
}

Result set_tls_version(uint32_t account, uint32_t SipSettings::* side, const void* value, bool is_text) {
    uint32_t version = 0;
    // A text fills only as many bytes as it has, and the rest of version stays 0. On a
    // little-endian machine the text "3" gives 0x33, whose low three bits are 3, and is taken. The
    // text "8" gives 0x38, whose low three bits are 0: it is ignored with result 0 and the old
    // version stays.
    std::memcpy(&version, value, is_text ? std::min<size_t>(std::strlen(static_cast<const char*>(value)), 4) : 4);
    constexpr uint32_t any_version = 7;
    if ((version & any_version) == 0) return 0;

    SipSettings& sip = config::sip_account(account)->sip;
    PhoneEnvironment& environment = user_settings(account)->environment;
    // A repeated version is skipped only if one was applied before and there are several users. In
    // all other cases it goes to the stack again.
    if (environment.tls_version_applied && config::has_several_users() && sip.*side == version) return 0;
    // Stored before the call below, which reads both sides from the settings.
    sip.*side = version;
    environment.tls_version_applied = true;
    return sip::set_tls_version(sip.tls_version, sip.tls_server_version);
}

}  // namespace zan
