// A server has answered a registration: the client hears of it, and the account asks for what it may know.

#include <chrono>
#include <utility>

#include "accounts/account_events.h"
#include "accounts/account_rights.h"
#include "accounts/account_settings.h"
#include "accounts/line_record.h"
#include "accounts/line_seize.h"
#include "accounts/registration.h"
#include "accounts/shared_lines.h"
#include "accounts/subscriptions.h"
#include "adapters/protocol/protocol_adapter.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "events/accounts.h"

namespace zan {

namespace {

using namespace std::chrono_literals;
constexpr auto h323_retry = 300s;

void process_login_success(uint32_t account) {
    account_events.logged_on(account);

    const SipAccountSettings* own = config::sip_account(account);
    const SipAccountSettings* main = config::sip_account(0);
    if (!own || !main) return;
    if (config::presence_subscription_enabled(account)) logged(subscribe(account, event_online, by_subscribe));
    if (main->sip.subscribe_auth_type) logged(subscribe(account, event_authentication_type, by_subscribe));
    if (voicemail_subscription_is_on(account) || config::mobile_voicemail_right(account))
        subscribe_later(account, event_message_summary, by_subscribe);
    if (own->sip.subscribe_service_right) subscribe_later(account, event_service_rights, by_subscribe);
    if (own->sip.subscribe_ua_profile) subscribe_later(account, event_user_agent_profile, by_subscribe);
    watch_shared_lines_again(account);
    seize_lines_again(account);
    if (own->sip.subscribe_reg) subscribe_later(account, event_registration, by_subscribe);
    // New settings may have waited for the end of this login.
    for (uint32_t other = 0; other < account_count; ++other) follow_wish_later(other, Protocol::sip);
}

// A gatekeeper that doesn't answer comes back, and some of its refusals pass by themselves.
void retry_h323(uint32_t account, uint32_t reason) {
    LineRecord& line = line_record(account, Protocol::h323);
    if (reason == 408 || reason == 833) {
        call_thread::stop(line.registration_timer);
        line.registration_timer = call_thread::after(h323_retry, [account] {
            line_record(account, Protocol::h323).registration_timer = 0;
            logged(register_again(account, Protocol::h323));
        });
    } else if (reason == 806 || reason == 807) {
        logged(register_again(account, Protocol::h323));
    }
}

}  // namespace

void on_registered(uint32_t account, Protocol protocol, uint32_t reason, uint32_t detail) {
    if (check_account(account, protocol)) return;
    if (reason != 0)
        LOG_ERROR("account[%u], protocol:%u: register fail, reason %u", account, as_number(protocol), reason);

    notify_register_state(protocol, account, reason == 0 ? registered : unregistered, reason, detail);
    if (protocol == Protocol::h323) {
        retry_h323(account, reason);
        return;
    }
    // A client that has heard of the registration counts on it: what it asks for next finds the user logged in.
    account_events.login_result(account, reason);
    // The stack is still busy with the answer.
    call_thread::post([account] {
        if (is_registered(account)) return process_login_success(account);  // unless the user has logged out meanwhile
        seize_lines_again(account);
    });
    follow_wish_later(account, protocol);
}

void on_convene_refused(uint32_t account, const uint32_t* flag) {
    if (flag) tell(events::convene_unsupported, account, *flag);
}

// ---- The portal answers

void rights_are_loaded() {
    tell(events::rights_loaded);
    // Who works without the server hasn't registered.
    if (is_registered(0)) process_login_success(0);
}

}  // namespace zan
