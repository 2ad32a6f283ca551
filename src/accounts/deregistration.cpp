// An account logs out: because the user wants it, because its settings change, or because the service ends.

#include "accounts/account_events.h"
#include "accounts/account_settings.h"
#include "accounts/line_record.h"
#include "accounts/line_seize.h"
#include "accounts/registration.h"
#include "accounts/shared_lines.h"
#include "accounts/subscriptions.h"
#include "adapters/protocol/protocol_adapter.h"
#include "common/account_of_call.h"
#include "common/calls_of_account.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "config/pairings.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

using namespace std::chrono_literals;

// Unsubscribing gets a head start.
constexpr auto before_logging_out = 1s;
// Afterwards the account may register again, whatever became of the logout.
constexpr auto longest_logout = 3s;

// What has to happen while the line still exists. log_out does it right before the deregistration,
// begin_leaving a second ahead. The account must exist, as its settings are used unchecked.
void prepare_log_out(uint32_t account) {
    const SipAccountSettings& own = *config::sip_account(account);
    account_events.logs_out(account);
    forget_states(account);
    logged(unsubscribe(account, event_message_summary, true));
    // These two are subscribed to by choice of the settings, so they are given up under the same
    // conditions.
    if (own.sip.subscribe_service_right) logged(sip::unsubscribe(account, event_service_rights, true));
    if (own.sip.subscribe_ua_profile) logged(sip::unsubscribe(account, event_user_agent_profile, true));
    if (account == main_account) destroy_all_operations();
    account_events.ends_calls(account);
    end_calls_of(account, Protocol::sip);
    logged(unsubscribe(account, event_registration, true));
    disable_directory(account);
    logged(unsubscribe(account, event_online, true));
}

void give_login_up(uint32_t account) {
    account_events.login_given_up(account);
    account_events.user_has_gone(account);
}

// The logout by the user's wish or at the end of the service: everything goes at once, without the
// head start that begin_leaving gives. Subscriptions are ended here, not just suspended as they
// are for a change of settings.
Result log_out(uint32_t account) {
    if (const Result result = check_account(account, Protocol::sip)) return result;
    give_login_up(account);
    prepare_log_out(account);
    config::clear_paging_groups(account);
    forget_seized_lines(account);
    (void)unsubscribe_from_shared_lines(account, true);  // few have any
    logged(sip::end_subscriptions(account));
    return deregister(account, Protocol::sip);
}

Result release(uint32_t account, Protocol protocol) {
    LineRecord& line = line_record(account, protocol);
    // The timers must stop before the record is reset, because their ids are lost with it.
    for (call_thread::TimerId* timer : {&line.logout_timer, &line.registration_timer, &line.directory_timer})
        call_thread::stop(*timer);
    // Clears the wishes and given_back as well, so the next user starts without the marks of the
    // last.
    line = {};
    if (protocol == Protocol::sip) account_events.user_has_gone(account);
    const Result result = config::release_account(account, protocol);
    // The pairing and the handover to the stack concern SIP alone.
    if (protocol == Protocol::h323) return result;
    config::pairings()[account].pc_number[0] = 0;
    logged(hand_over_to_sip(account, true));
    return result;
}

}  // namespace

static void end_leaving(uint32_t account, Protocol protocol, RegistrationState state, uint32_t reason = 0,
                        uint32_t detail = 0);

// Sends the deregistration and returns before it is over, as a rule. The end comes through
// on_deregistered or, after three seconds without an answer, through the timer; both lead to
// end_leaving.
Result deregister(uint32_t account, Protocol protocol) {
    if (const Result result = check_account(account, protocol)) return result;
    constexpr bool force = true;
    if (protocol == Protocol::h323) end_calls_of(account, protocol);
    LineRecord& line = line_record(account, protocol);
    line.is_leaving = true;  // first: the stack may tell at once how it went
    call_thread::stop(line.logout_timer);
    line.logout_timer = call_thread::after(longest_logout, [account, protocol] {
        LOG_WARNING("account[%u], protocol[%u]: no answer to the deregistration", account, as_number(protocol));
        // The timer has fired, so its id is no longer one to stop.
        line_record(account, protocol).logout_timer = 0;
        end_leaving(account, protocol, unregistered);
    });
    // If the request can't be sent, no answer will come: timer and mark are taken back, and the
    // caller decides how to go on.
    if (const Result error = signalling::unregister_line(account, protocol, force)) {
        call_thread::stop(line.logout_timer);
        line.is_leaving = false;
        return protocol == Protocol::sip ? uint32_t{CALL_E_ERR_DEREGISTER_FAILED} : uint32_t{error};
    }
    // Only now, so that a planned registration survives a request that failed.
    call_thread::stop(line.registration_timer);
    // If the answer came during the call, end_leaving has cleared the mark and reported the final
    // state; "deregistering" would then arrive too late and stay as the last word.
    if (line.is_leaving) notify_register_state(protocol, account, deregistering, 0);
    return 0;
}

// Logs the account out so that it can come back. For SIP this takes up to about four seconds: one
// for unsubscribing, then at most three for the answer.
void begin_leaving(uint32_t account, Protocol protocol) {
    LOG_INFO("account[%u], protocol[%u] logs out", account, as_number(protocol));
    LineRecord& line = line_record(account, protocol);
    // Set before the request goes out, so that log_account_out, called in the meantime, doesn't
    // start a second logout.
    line.is_leaving = true;
    const auto leave = [account, protocol] {
        if (deregister(account, protocol) == 0) return;
        // Nobody will answer: go on as if somebody had.
        LOG_WARNING("Deregister account[%u] fail, force dereg, protocol:%u", account, as_number(protocol));
        on_deregistered(account, protocol, 0, 0);
    };
    if (protocol == Protocol::h323) return call_thread::post(leave);
    // Adds the wish without erasing an earlier one: asked stays set even if wants_login is false.
    line.asked |= line.wants_login;
    prepare_log_out(account);
    logged(sip::suspend_subscriptions(account));
    call_thread::after(before_logging_out, leave);
}

void on_deregistered(uint32_t account, Protocol protocol, uint32_t reason, uint32_t detail) {
    RegistrationState state = unregistered;
    // Returns before the timer is stopped, so a deregistration under way still ends by its time
    // limit.
    if (get_registration_state(account, protocol, &state)) return;
    // Otherwise the timer would end the same logout a second time.
    call_thread::stop(line_record(account, protocol).logout_timer);
    if (reason != 0)
        LOG_ERROR("Deregister fail, protocol:%u, accountID:%u, reason %u", as_number(protocol), account, reason);
    // Passes on the state as read, which needn't be unregistered when the server refused.
    end_leaving(account, protocol, state, reason, detail);
}

// The common end of a logout, answered or not. The client is told first, then the settings are
// taken over while no registration depends on them, and the account's further wish is followed
// last.
static void end_leaving(uint32_t account, Protocol protocol, RegistrationState state, uint32_t reason,
                        uint32_t detail) {
    notify_register_state(protocol, account, state, reason, detail);
    LineRecord& line = line_record(account, protocol);
    line.is_leaving = false;
    sip::clear_dns_cache();
    // What the client has subscribed to on the way out comes along, too.
    if (protocol == Protocol::sip && line.wants_login) logged(sip::suspend_subscriptions(account));
    logged(take_settings_over(account, protocol));
    if (config::deregistering_closes_tls(account)) logged(sip::shut_line_down(account));
    // Comes after the last use of wants_login above, as release resets the record. The reference
    // stays valid, because the record is emptied in place.
    if (line.given_back) logged(release(account, protocol));
    follow_wish_later(account, protocol);  // the stack is still busy with the answer
}

// ---- The client's requests

Result log_account_out(uint32_t account, Protocol protocol) {
    if (protocol > Protocol::h323 || account >= account_count) return CALL_E_ERR_PARAM_ERROR;
    LineRecord& line = line_record(account, protocol);
    // Both wishes go before anything else, so the end of a logout that already runs finds no
    // reason to log in again.
    line.wants_login = line.asked = false;
    if (!line.is_leaving) return protocol == Protocol::sip ? log_out(account) : deregister(account, protocol);
    // What began before goes on; what was to follow doesn't.
    if (protocol == Protocol::sip) {
        give_login_up(account);
        config::clear_paging_groups(account);
        forget_seized_lines(account);
        // These steps are the ones of log_out that prepare_log_out doesn't cover; the
        // deregistration itself is under way and isn't repeated.
        logged(sip::end_subscriptions(account));
    }
    return 0;
}

// Frees an account for another user: at once if it has no line, otherwise when end_leaving finds
// the mark. 0 can therefore mean that the release is still to come.
Result give_account_back(uint32_t account, Protocol protocol) {
    if (protocol > Protocol::h323 || account >= account_count || !config::has_several_users()) return 1;
    // Whose server is away may still be called here when it is back.
    if (is_logged_out(account, protocol) && !(protocol == Protocol::sip && sip::may_have_line(account))) {
        end_calls_of(account, protocol);
        return release(account, protocol);
    }
    bool& given_back = line_record(account, protocol).given_back;
    // Set before the request, because the answer may arrive within the call and end_leaving looks
    // at the mark.
    given_back = true;
    const Result result = log_account_out(account, protocol);
    // A mark left behind would release the account at some later logout that has nothing to do
    // with this request.
    if (result) given_back = false;
    return result;
}

void empty_account(uint32_t account) {
    if (!is_logged_out(account, Protocol::sip)) logged(log_account_out(account, Protocol::sip));
    account_events.user_has_gone(account);
    SipAccountSettings& own = *config::sip_account(account);
    const bool was_enabled = own.account.enabled;
    // Keeps the SIP settings and whether the account is enabled; everything else returns to its
    // defaults. The new value is complete before it is assigned, so reading own.sip here is in
    // order.
    own = {.account = {.enabled = was_enabled}, .sip = own.sip};
    config::pairings()[account] = {};
    // With a logout still running, end_leaving does this instead.
    if (is_logged_out(account, Protocol::sip)) logged(take_settings_over(account, Protocol::sip));
}

void log_out_everywhere() {
    for (const Protocol protocol : {Protocol::sip, Protocol::h323})
        for (uint32_t account = 0; account < account_count; ++account) {
            LineRecord& line = line_record(account, protocol);
            // Cleared for accounts without a line, too, so none of them logs in while the service
            // ends.
            line.wants_login = line.asked = false;
            if (is_logged_out(account, protocol)) continue;
            // Goes to log_out directly, so an account in its head start is deregistered now
            // instead of later. The result is dropped because a failure must not keep the other
            // accounts from leaving.
            std::ignore = protocol == Protocol::sip ? log_out(account) : deregister(account, protocol);
        }
}

void stay_logged_out(uint32_t account) {
    // Who is logged in already, or on his way, stays so.
    if (!is_logged_out(account, Protocol::sip)) return;
    LineRecord& line = line_record(account, Protocol::sip);
    line.wants_login = line.asked = false;
}

// The main account logs out. The others merely lose their wish to log in, and those that already
// have a line or are on their way keep it.
Result deregister_after_cancelled_login() {
    for (uint32_t account = 0; account < account_count; ++account)
        if (account != main_account) stay_logged_out(account);
    return log_account_out(main_account, Protocol::sip);
}

}  // namespace zan
