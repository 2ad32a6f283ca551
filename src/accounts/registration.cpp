// An account logs in at its server, and the client learns how that went.

#include <algorithm>
#include <array>
#include <utility>

#include "accounts/account_events.h"
#include "accounts/account_runtime.h"
#include "accounts/account_settings.h"
#include "accounts/registration.h"
#include "adapters/protocol/local_network.h"
#include "adapters/protocol/protocol_adapter.h"
#include "common/account_of_call.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/accounts.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// What the H.323 stack wants to know: 0 finds its gatekeeper, 1 is told it.
uint32_t register_type(uint32_t account, Protocol protocol) {
    if (protocol == Protocol::sip) return 1;
    const H323AccountSettings* own = config::h323_account(account);
    return own ? std::min(own->register_type, 2u) : 2;
}

// The line takes the changed settings over; `busy`: it is registering already.
Result hand_settings_to_sip(uint32_t account, bool reconfigure, bool& busy) {
    if (config::has_several_users() && account_events.takes_stacks(account) != 0) return CALL_E_ERR_SET_SIP_INFO_FAILED;
    if (hand_over_to_sip(account, !reconfigure) != 0) return CALL_E_ERR_SET_SIP_INFO_FAILED;
    if (!reconfigure) return 0;
    if (const uint32_t result = sip::update_registration_settings(account); result != 0)
        LOG_WARNING("PA_RegCfgUpdate[%u] fail: %#x", account, result);
    RegistrationState state = unregistered;
    const uint32_t result = get_registration_state(account, Protocol::sip, &state);
    busy = state == registering;
    return result;
}

void notify_registering(uint32_t account, Protocol protocol) {
    // A line that only refreshes its registration is registered all the time.
    if (protocol == Protocol::sip && sip::only_refreshes_registration(account)) return;
    notify_register_state(protocol, account, registering, 0);
}

}  // namespace

Result log_account_in(uint32_t account, Protocol protocol) {
    if (protocol > Protocol::h323 || account >= account_count) return CALL_E_ERR_PARAM_ERROR;
    AccountRuntime& runtime = account_runtime(account, protocol);
    runtime.wants_login = true;
    runtime.forced_out = runtime.given_back = false;
    if (runtime.deregistering) {
        LOG_INFO("account[%u] is deregistering, protocol:%u: it registers afterwards", account, as_number(protocol));
        runtime.register_afterwards = true;
        return 0;
    }
    if (protocol == Protocol::sip) {
        logged(sip::suspend_subscriptions(account));
        return register_account(account, false, true, protocol);
    }

    constexpr uint32_t resolving_the_gatekeeper = 0;
    RegistrationState state = RegistrationState::unknown;
    uint32_t sub_state = 4;
    logged(signalling::get_registration_state(account, protocol, &state, &sub_state));
    if (state == registering && sub_state == resolving_the_gatekeeper) {
        runtime.register_afterwards = true;
        if (!deregister(account, protocol, true)) return 0;
        runtime.register_afterwards = false;
    }
    if (state == registered) notify_register_state(protocol, account, registered, 0);
    return register_account(account, false, true, protocol);
}

Result register_account(uint32_t account, bool address_changed, bool reconfigure, Protocol protocol) {
    LOG_INFO("register account[%u], protocol:%u, address changed:%u, reconfigure:%u", account, as_number(protocol),
             address_changed, reconfigure);
    if (!is_account_enabled(account, protocol)) {
        LOG_ERROR("AccountID %u does not enable!", account);
        return 1;
    }
    RegistrationState state = unregistered;
    if (const uint32_t result = get_registration_state(account, protocol, &state); result != 0) return result;
    if (!network_is_connected()) return CALL_E_ERR_NETWORK_ACCESS_ERROR;
    if (const uint32_t result = check_server(account, protocol); result != 0) return result;
    if (protocol == Protocol::sip && !has_number(account, protocol)) return CALL_E_ERR_ACCOUNT_INFO_ERROR;

    if (protocol == Protocol::sip) {
        bool busy = false;
        if (const uint32_t result = hand_settings_to_sip(account, reconfigure, busy); result != 0 || busy)
            return result;
    } else {
        if (state == registering || state == registered) return 0;
        if (hand_over_to_h323(account) != 0) return CALL_E_ERR_SET_H323_INFO_ERROR;
    }
    if (signalling::register_line(account, protocol, register_type(account, protocol)) != 0)
        return CALL_E_ERR_REGISTER_FAILED;
    notify_registering(account, protocol);
    logged(park_settings(account, protocol));
    return 0;
}

}  // namespace zan
