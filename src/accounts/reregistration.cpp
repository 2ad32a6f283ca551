// An account registers again by itself: after a dead server, a new address, a new registrar.

#include "accounts/line_record.h"
#include "accounts/login_state.h"
#include "accounts/registration.h"
#include "adapters/protocol/protocol_adapter.h"
#include "common/account_of_call.h"
#include "common/calls_of_account.h"
#include "common/log.h"
#include "config/config_readers.h"

namespace zan {

// Brings accounts back to their registrar after calls, dead servers and network changes, mostly by
// way of register_again. A busy SIP account is only marked with register_after_calls, and
// call_has_ended redeems the mark once the account is idle. On a new network the SIP accounts are
// handled in a job on the call thread, while H.323 is handled at once in the caller. A mere change
// of server registers nothing: clients are told and the subscriptions renewed.
void register_between_calls(uint32_t account) {
    if (account >= account_count) return;
    if (account_is_idle(account))
        logged(register_again(account, Protocol::sip));
    else
        line_record(account, Protocol::sip).register_after_calls = true;
}

void call_has_ended(uint32_t account, uint32_t reason) {
    if (account >= account_count) return;
    const bool server_is_dead = reason == 502 || reason == 408;
    // The call still has its place while everyone hears of its end.
    call_thread::post([account, server_is_dead] {
        LineRecord& line = line_record(account, Protocol::sip);
        // Asked inside the job, when the ended call may have left its place. While another call
        // goes on, the mark stays for that one's end.
        const bool is_time = line.register_after_calls && account_is_idle(account);
        if (is_time) line.register_after_calls = false;
        // A dead server doesn't wait for idleness: if one of two calls ends with 408, the account
        // registers now, and a mark set earlier remains for the last call. Stopped refreshing
        // prevents this, but not a registration that was marked.
        if (is_time || (server_is_dead && !line.refreshing_stopped)) logged(register_again(account, Protocol::sip));
    });
}

void on_server_changed(uint32_t account) {
    call_thread::post([account] {
        if (!is_logged_in()) return;
        // The state is the same as before, but the event looks the server index up afresh, which
        // is how clients learn of the new server.
        if (is_registered(account)) notify_register_state(Protocol::sip, account, registered, 0);
        subscribe_anew(account);
    });
}

static void register_all_sip(bool address_changed) {
    if (address_changed) sip::clear_dns_cache();  // another network may know the servers by other addresses
    for (uint32_t account = 0; account < account_count; ++account) {
        const LineRecord& line = line_record(account, Protocol::sip);
        // Accounts that don't want a login or are on their way out must not be brought back by a
        // network change.
        if (!line.wants_login || line.is_leaving || config::brackets_contact(account)) continue;
        if (!is_account_enabled(account, Protocol::sip) || !has_number(account, Protocol::sip)) continue;
        if (sip::is_refused(account)) continue;  // another network doesn't make his password right
        // At its new address the line asks anew by itself.
        logged(address_changed ? sip::suspend_subscriptions(account) : sip::update_registration_settings(account));
        // One account's failure doesn't keep the others from registering.
        if (const Result result = register_again(account, Protocol::sip))
            LOG_ERROR("register account[%u] fail: %#x", account, uint32_t{result});
    }
}

void register_h323_again(bool address_changed) {
    LineRecord& line = line_record(main_account, Protocol::h323);
    RegistrationState state = unregistered;
    if (!line.wants_login || line.is_leaving || get_registration_state(main_account, Protocol::h323, &state) != 0)
        return;
    const bool lives = state == registered || state == registering;
    if (address_changed && lives) {
        // If deregister fails, on_deregistered is called here with reason 0, so that the logout is
        // still carried to its end.
        if (deregister(main_account, Protocol::h323)) on_deregistered(main_account, Protocol::h323, 0, 0);
    } else if (address_changed) {
        // Nothing is registered or under way from the old address, so there is nothing to take
        // down first.
        logged(register_again(main_account, Protocol::h323));
    } else if (state == registered) {
        const H323AccountSettings* own = config::h323_account(main_account);
        // With the address unchanged a live registration is only renewed, and only for register
        // types 0 and 1.
        if (own && own->register_type < 2)
            logged(signalling::register_line(main_account, Protocol::h323, own->register_type));
    } else if (line.registration_timer) {
        logged(register_again(main_account, Protocol::h323));  // needn't wait for its next try
    }
}

void register_again_on_new_network(bool address_changed, bool all_zero_address) {
    // An all-zero address alone is no reason to register, but together with a changed address it
    // still goes on.
    if (!address_changed && all_zero_address) return;
    call_thread::post([address_changed] { register_all_sip(address_changed); });
    register_h323_again(address_changed);
}

}  // namespace zan
