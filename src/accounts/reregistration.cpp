// An account registers again by itself: after a dead server, a new address, a new registrar.

#include <utility>

#include "accounts/account_events.h"
#include "accounts/account_runtime.h"
#include "accounts/login_state.h"
#include "accounts/registration.h"
#include "adapters/protocol/protocol_adapter.h"
#include "common/account_of_call.h"
#include "common/calls_of_account.h"
#include "common/log.h"
#include "common/protocol.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"

namespace zan {

void register_later(uint32_t account, Protocol protocol, bool reconfigure) {
    call_thread::post([=] {
        const uint32_t result = register_account(account, false, reconfigure, protocol);
        if (result == 0) return;
        LOG_ERROR("error: CallAccountRegister %u fail: %#x", account, result);
        account_events.login_result(account, result);
    });
}

void register_at_backup_server(uint32_t account, bool address_changed, bool reconfigure) {
    if (account >= account_count) return;
    if (account_is_idle(account))
        logged(register_account(account, address_changed, reconfigure, Protocol::sip));
    else
        account_runtime(account, Protocol::sip).register_after_calls = true;
}

void call_has_ended(uint32_t account, uint32_t reason) {
    if (account >= account_count) return;
    AccountRuntime& runtime = account_runtime(account, Protocol::sip);
    const bool server_is_dead = reason == 502 || reason == 408;
    if (server_is_dead && runtime.wants_login && !runtime.refreshing_stopped)
        register_later(account, Protocol::sip, true);
    // The call still has its place while everyone hears of its end.
    call_thread::post([account] {
        bool& waits = account_runtime(account, Protocol::sip).register_after_calls;
        if (!waits || !account_is_idle(account)) return;
        waits = false;
        logged(register_account(account, false, true, Protocol::sip));
    });
}

void on_server_changed(uint32_t account) {
    call_thread::post([account] {
        if (!is_logged_in()) return;
        if (is_registered(account)) tell_sip_registration_state(account, registered, 0);
        subscribe_anew(account);
    });
}

static void register_all_sip(bool address_changed) {
    for (uint32_t account = 0; account < account_count; ++account) {
        const AccountRuntime& runtime = account_runtime(account, Protocol::sip);
        if (!is_account_enabled(account, Protocol::sip) || !runtime.wants_login || runtime.deregistering) continue;
        if (!has_number(account, Protocol::sip)) continue;
        if (config::brackets_contact(account)) continue;
        if (address_changed) logged(sip::suspend_subscriptions(account));
        if (const uint32_t result = register_account(account, address_changed, true, Protocol::sip); result != 0)
            LOG_ERROR("register account[%u] fail: %#x", account, result);
    }
}

void register_h323_again(bool address_changed) {
    AccountRuntime& runtime = account_runtime(main_account, Protocol::h323);
    RegistrationState state = unregistered;
    if (!runtime.wants_login || runtime.deregistering ||
        get_registration_state(main_account, Protocol::h323, &state) != 0)
        return;
    const bool lives = state == registered || state == registering;
    if (address_changed && lives) {
        if (deregister(main_account, Protocol::h323, true)) on_deregistered(main_account, Protocol::h323, 0, 0);
    } else if (address_changed) {
        register_later(main_account, Protocol::h323, true);
    } else if (state == registered) {
        const H323AccountSettings* own = config::h323_account(main_account);
        if (own && own->register_type < 2)
            logged(signalling::register_line(main_account, Protocol::h323, own->register_type));
    } else if (runtime.registration_timer) {
        register_later(main_account, Protocol::h323, false);  // needn't wait for its next try
    }
}

void register_again_on_new_network(bool address_changed, bool all_zero_address) {
    if (!address_changed && all_zero_address) return;
    call_thread::post([address_changed] { register_all_sip(address_changed); });
    register_h323_again(address_changed);
}

}  // namespace zan
