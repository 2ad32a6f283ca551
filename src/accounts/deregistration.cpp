// An account logs out: because the user wants it, because a setting waits for it, or because the service ends.

#include <utility>

#include "accounts/account_events.h"
#include "accounts/account_runtime.h"
#include "accounts/account_settings.h"
#include "accounts/registration.h"
#include "accounts/shared_lines.h"
#include "accounts/subscriptions.h"
#include "adapters/protocol/protocol_adapter.h"
#include "common/account_of_call.h"
#include "common/calls_of_account.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"
#include "zan_call/event_ids.h"

namespace zan {

namespace {

using namespace std::chrono_literals;

// Unsubscribing gets a head start.
constexpr auto before_deregistering = 1s;
// Afterwards the account may register again, whatever became of the deregistration.
constexpr auto longest_deregistration = 3s;

// Nothing else begins until the stack tells how it went, or the time is up.
void begin_deregistering(uint32_t account, Protocol protocol) {
    AccountRuntime& runtime = account_runtime(account, protocol);
    runtime.deregistering = true;
    call_thread::stop(runtime.deregistration_timer);
    runtime.deregistration_timer = call_thread::after(longest_deregistration, [account, protocol] {
        AccountRuntime& runtime = account_runtime(account, protocol);
        runtime.deregistration_timer = 0;
        if (!std::exchange(runtime.deregistering, false)) return;
        LOG_WARNING("account[%u], protocol[%u]: no answer to the deregistration", account, as_number(protocol));
        if (protocol == Protocol::sip) return;  // it tells of every deregistration in the end
        notify_register_state(protocol, account, unregistered, 0);
        take_over_settings_and_log_in(account, protocol);
    });
}

Result deregister_sip(uint32_t account, bool force) {
    RegistrationState state = unregistered;
    if (const uint32_t result = get_registration_state(account, Protocol::sip, &state); result != 0) return result;
    if (!force && state == deregistering) return 0;
    if (signalling::unregister_line(account, Protocol::sip, force) != 0) return CALL_E_ERR_DEREGISTER_FAILED;
    notify_register_state(Protocol::sip, account, deregistering, 0);
    return 0;
}

Result deregister_h323(uint32_t account, bool force) {
    end_calls_of(account, Protocol::h323);
    RegistrationState state = unregistered;
    if (const uint32_t result = get_registration_state(account, Protocol::h323, &state); result != 0) return result;
    if (!force && state == deregistering) return 0;
    AccountRuntime& runtime = account_runtime(account, Protocol::h323);
    begin_deregistering(account, Protocol::h323);  // first: the stack may tell at once how it went
    if (const Result error = signalling::unregister_line(account, Protocol::h323, force)) {
        runtime.deregistering = false;
        return error;
    }
    call_thread::stop(runtime.registration_timer);
    if (runtime.deregistering) notify_register_state(Protocol::h323, account, deregistering, 0);
    return 0;
}

void deregister_now(uint32_t account, Protocol protocol, bool force) {
    if (deregister(account, protocol, force) == 0) return;
    if (force) {
        // Nobody will answer: go on as if somebody had.
        LOG_WARNING("Deregister account[%u] fail, force dereg, protocol:%u", account, as_number(protocol));
        on_deregistered(account, protocol, 0, 0);
    }
    account_runtime(account, protocol).deregistering = false;
}

Result log_out(uint32_t account, bool force) {
    if (const uint32_t result = check_account(account, Protocol::sip); result != 0) return result;
    account_events.login_given_up(account);
    logged(prepare_log_out(account));
    (void)unsubscribe_from_shared_lines(account, true);  // few have any
    logged(sip::end_subscriptions(account));
    return deregister_sip(account, force);
}

Result release(uint32_t account, Protocol protocol) {
    AccountRuntime& runtime = account_runtime(account, protocol);
    runtime.given_back = runtime.wants_login = false;
    logged(stop_parking_settings(account, protocol));
    runtime.parked.clear();
    const Result result = config::release_account(account, protocol);
    if (protocol == Protocol::sip) logged(hand_over_to_sip(account, true));
    return result;
}

void forget_user_login(Protocol protocol) {
    for (uint32_t account = 0; account < account_count; ++account)
        account_runtime(account, protocol).wants_login = false;
}

}  // namespace

Result deregister(uint32_t account, Protocol protocol, bool force) {
    if (const uint32_t result = check_account(account, protocol); result != 0) return result;
    return protocol == Protocol::sip ? deregister_sip(account, force) : deregister_h323(account, force);
}

Result log_account_out(uint32_t account, Protocol protocol, bool force) {
    if (protocol > Protocol::h323 || account >= account_count) return CALL_E_ERR_PARAM_ERROR;
    AccountRuntime& runtime = account_runtime(account, protocol);
    runtime.wants_login = runtime.register_afterwards = false;
    if (runtime.deregistering) {
        // What began before goes on; what was to follow doesn't.
        if (protocol == Protocol::sip) {
            account_events.login_given_up(account);
            logged(sip::end_subscriptions(account));
        }
        return 0;
    }
    return protocol == Protocol::sip ? log_out(account, force) : deregister(account, protocol, force);
}

Result give_account_back(uint32_t account, Protocol protocol) {
    if (protocol > Protocol::h323 || account >= account_count || !config::has_several_users()) return 1;
    RegistrationState state = unregistered;
    logged(get_registration_state(account, protocol, &state));
    if (state == unregistered || state == RegistrationState::unknown) {
        end_calls_of(account, protocol);
        return release(account, protocol);
    }
    bool& given_back = account_runtime(account, protocol).given_back;
    given_back = true;
    const Result result = log_account_out(account, protocol, true);
    if (result) given_back = false;
    return result;
}

Result deregister_later(uint32_t account, Protocol protocol, bool force) {
    if (const uint32_t result = check_account(account, protocol); result != 0) return result;
    LOG_INFO("delay Deregister account[%u], protocol[%u], force:%u", account, as_number(protocol), force);
    begin_deregistering(account, protocol);
    if (protocol == Protocol::sip) {
        logged(prepare_log_out(account));
        logged(sip::suspend_subscriptions(account));
        call_thread::after(before_deregistering, [=] { deregister_now(account, protocol, force); });
    } else {
        call_thread::post([=] { deregister_now(account, protocol, force); });
    }
    return 0;
}

Result prepare_log_out(uint32_t account) {
    const SipAccountSettings* own = config::sip_account(account);
    if (!own) return CALL_E_ERR_SIPID_NOEXIST;

    account_events.logs_out(account);
    forget_states(account);
    config::clear_paging_groups(account);
    logged(unsubscribe(account, signalling::event_message_summary, true));
    if (own->sip.subscribe_service_right)
        logged(sip::unsubscribe(account, signalling::event_service_rights, true, nullptr));
    if (own->sip.subscribe_ua_profile)
        logged(sip::unsubscribe(account, signalling::event_device_profile, true, nullptr));
    if (account == 0) destroy_all_operations();
    account_events.ends_calls(account);
    end_calls_of(account, Protocol::sip);
    logged(unsubscribe(account, signalling::event_registration, true));
    disable_directory(account);
    return unsubscribe(account, signalling::event_online, true);
}

void on_deregistered(uint32_t account, Protocol protocol, uint32_t reason, uint32_t detail) {
    if (check_account(account, protocol)) return;
    AccountRuntime& runtime = account_runtime(account, protocol);
    runtime.deregistering = false;
    call_thread::stop(runtime.deregistration_timer);

    RegistrationState state = unregistered;
    if (get_registration_state(account, protocol, &state)) return;
    notify_register_state(protocol, account, state, reason, detail);
    sip::clear_dns_cache();
    if (reason == 0) {
        const bool stays_out = protocol == Protocol::sip && runtime.forced_out && runtime.wants_login;
        if (!stays_out) logged(stop_parking_settings(account, protocol));
        take_over_settings_and_log_in(account, protocol);
    } else {
        LOG_ERROR("Deregister fail, protocol:%u, accountID:%u, reason %u", as_number(protocol), account, reason);
        // Whoever waited to log in doesn't wait for another answer.
        if (protocol == Protocol::h323 && runtime.register_afterwards) take_over_settings_and_log_in(account, protocol);
    }
    if (config::deregistering_closes_tls(account)) logged(sip::shut_line_down(account));
    if (runtime.given_back) logged(release(account, protocol));
}

void log_out_everywhere() {
    for (const Protocol protocol : {Protocol::sip, Protocol::h323}) {
        forget_user_login(protocol);
        for (uint32_t account = 0; account < account_count; ++account) {
            RegistrationState state = unregistered;
            if (get_registration_state(account, protocol, &state) != 0) continue;
            if (state == unregistered || state == RegistrationState::unknown) continue;
            protocol == Protocol::sip ? log_out(account, true) : deregister(account, protocol, true);
        }
    }
}

Result deregister_after_cancelled_login() {
    RegistrationState state = unregistered;
    if (const uint32_t result = get_registration_state(0, Protocol::sip, &state); result != 0) return result;
    // Who is logged in already stays so; the others don't follow.
    for (uint32_t account = 0; account < account_count; ++account)
        if (account == main_account || !is_registered(account)) stay_logged_out(account);
    return state == RegistrationState::unknown ? 0 : log_out(0, true);
}

}  // namespace zan
