// An account logs in at its server. Whenever its client's wish, its settings or what the server knows has changed, the
// next step follows.

#include "accounts/registration.h"

#include <algorithm>

#include "accounts/account_events.h"
#include "accounts/account_settings.h"
#include "accounts/line_record.h"
#include "accounts/login_state.h"
#include "adapters/protocol/local_network.h"
#include "adapters/protocol/protocol_adapter.h"
#include "common/account_of_call.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "platform/sip/sip_api.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// What the H.323 stack wants to know: 0 finds its gatekeeper, 1 is told it.
uint32_t register_type(uint32_t account, Protocol protocol) {
    if (protocol == Protocol::sip) return 1;
    const H323AccountSettings* own = config::h323_account(account);
    // Types above 2 are cut to 2, so 5 becomes 2, and an account without settings gets 2 as well.
    return own ? std::min(own->register_type, 2u) : 2;
}

// 0, or what is missing for a registration.
Result missing_for_login(uint32_t account, Protocol protocol) {
    // The first obstacle found decides the result, so a disabled account gives 1 even if the
    // network is down as well.
    if (!is_account_enabled(account, protocol)) {
        LOG_ERROR("AccountID %u does not enable!", account);
        return 1;
    }
    RegistrationState state = unregistered;
    // Only the success of the query matters here; the state that it yields isn't used.
    if (const Result result = get_registration_state(account, protocol, &state)) return result;
    if (!network_is_connected()) return CALL_E_ERR_NETWORK_ACCESS_ERROR;
    if (const Result result = check_server(account, protocol)) return result;
    return has_number(account, protocol) ? 0 : CALL_E_ERR_ACCOUNT_INFO_ERROR;
}

Result log_in(uint32_t account, Protocol protocol) {
    LineRecord& line = line_record(account, protocol);
    // The request is used up before the checks, so a login that fails isn't repeated over and
    // over: next_step then sees a line that is neither there nor asked for, and waits until
    // somebody asks or the settings change.
    line.asked = line.refreshing_stopped = false;
    if (const Result missing = missing_for_login(account, protocol)) return missing;
    LOG_INFO("register account[%u], protocol:%u", account, as_number(protocol));
    // The state has to be read before register_line, which may change it. Somebody who was
    // registering already isn't told so a second time.
    RegistrationState before = unregistered;
    logged(get_registration_state(account, protocol, &before));
    const bool is_sip = protocol == Protocol::sip;
    if (is_sip && config::has_several_users() && account_events.takes_stacks(account) != 0)
        return CALL_E_ERR_SET_SIP_INFO_FAILED;
    // The stack must have the settings before it registers with them, so a refusal ends the login
    // here.
    if (take_settings_over(account, protocol) != 0)
        return is_sip ? CALL_E_ERR_SET_SIP_INFO_FAILED : CALL_E_ERR_SET_H323_INFO_ERROR;
    if (signalling::register_line(account, protocol, register_type(account, protocol)) != 0)
        return CALL_E_ERR_REGISTER_FAILED;
    // A line that only refreshes its registration is registered all the time.
    if (before != registering && !(is_sip && sip::only_refreshes_registration(account)))
        notify_register_state(protocol, account, registering, 0);
    return 0;
}

LineWish wish_of(uint32_t account, Protocol protocol) {
    const LineRecord& line = line_record(account, protocol);
    const SipAccountSettings* main = config::sip_account(main_account);
    const bool is_somebody = is_account_enabled(account, protocol) && has_number(account, protocol);
    // A wish counts only for an enabled account with a number. Whether settings change without a
    // logout is read from the main account, whichever account is asked about.
    return {line.wants_login && is_somebody, line.asked, main && main->sip.no_auto_deregister};
}

LineTold told_by(uint32_t account, Protocol protocol) {
    const LineRecord& line = line_record(account, protocol);
    LineTold told{.is_leaving = line.is_leaving};
    // The SIP stack isn't asked for an H.323 line, which therefore keeps false.
    told.may_be_called = protocol == Protocol::sip && sip::may_have_line(account);
    logged(get_registration_state(account, protocol, &told.state));
    const bool is_there = told.state == registering || told.state == registered;
    // A desk phone finishes the login that runs before it takes new settings over.
    const bool finishes_login = config::is_desk_phone(main_account) && !is_logged_in() && is_there &&
                                line_record(main_account, Protocol::sip).wants_login && !line.asked;
    // Over H.323 nobody comes back by himself.
    const bool counts = !finishes_login && (protocol == Protocol::sip || is_there);
    // Where a difference doesn't count it stays none, and next_step acts as if the settings were
    // unchanged. An unregistered H.323 line with a new number is an example: it logs in when
    // asked, but not because of the number.
    if (line.told && counts) told.change = change_between(*line.told, wanted_login(account, protocol));
    return told;
}

}  // namespace

// Compares the wish with what the server knows and takes one step at most. It can be called at any
// change, since a line with nothing to do just waits.
static Result follow_wish(uint32_t account, Protocol protocol) {
    const LineTold told = told_by(account, protocol);
    switch (next_step(wish_of(account, protocol), told)) {
        case LineStep::log_in:
            if (protocol == Protocol::sip && told.change != LineChange::none)
                logged(sip::suspend_subscriptions(account));
            return log_in(account, protocol);
        case LineStep::log_out:
            // This is told only when the user differs. A changed proxy can lead to a logout too,
            // but the user stays the same and nobody has gone.
            if (protocol == Protocol::sip && told.change == LineChange::user) account_events.user_has_gone(account);
            begin_leaving(account, protocol);
            return 0;
        case LineStep::wait:
            // What is under way is what was asked for.
            if (told.state == registering && !told.is_leaving) line_record(account, protocol).asked = false;
            return 0;
    }
    return 0;
}

// The caller gets no result, as the step runs in a posted task; a failure is logged and goes out
// through login_result. register_again takes the same step at once and returns the failure
// instead.
void follow_wish_later(uint32_t account, Protocol protocol) {
    call_thread::post([=] {
        const Result failed = follow_wish(account, protocol);
        if (!failed) return;
        LOG_ERROR("account[%u], protocol:%u can't register: %#x", account, as_number(protocol), uint32_t{failed});
        account_events.login_result(account, failed);
    });
}

// A line that nobody wants logged in is left alone, with 0. Otherwise the request makes even a
// registered line with unchanged settings register anew, while one that is registering just goes
// on.
Result register_again(uint32_t account, Protocol protocol) {
    LineRecord& line = line_record(account, protocol);
    if (!line.wants_login) return 0;
    line.asked = true;
    return follow_wish(account, protocol);
}

// Being unregistered isn't enough: if a request is open or changed settings would bring another
// try, next_step answers log_in and the login hasn't failed yet. A line without a wish to log in
// also gives true.
bool login_has_failed(uint32_t account) {
    const LineTold told = told_by(account, Protocol::sip);
    return told.state == unregistered && !told.is_leaving &&
           next_step(wish_of(account, Protocol::sip), told) == LineStep::wait;
}

Result log_account_in(uint32_t account, Protocol protocol) {
    // Both values index the records unchecked, so they are refused before line_record is called.
    if (protocol > Protocol::h323 || account >= account_count) return CALL_E_ERR_PARAM_ERROR;
    LineRecord& line = line_record(account, protocol);
    // The wish is noted before the checks and outlasts their failure, so a later change can still
    // bring the login about.
    line.wants_login = line.asked = true;
    line.given_back = false;
    if (line.is_leaving) {
        LOG_INFO("account[%u] is deregistering, protocol:%u: it registers afterwards", account, as_number(protocol));
        return 0;
    }
    if (const Result missing = missing_for_login(account, protocol)) {
        // With the network down, for example, the request is dropped and the wish stays; for a
        // disabled account both stay.
        line.asked = !is_account_enabled(account, protocol);  // then he comes as soon as he is switched on
        return missing;
    }
    if (protocol == Protocol::sip) {
        // Every requested SIP login suspends the subscriptions here, as follow_wish does so only
        // when the settings differ from those told.
        logged(sip::suspend_subscriptions(account));
        return follow_wish(account, protocol);
    }

    constexpr uint32_t resolving_the_gatekeeper = 0;
    RegistrationState state = RegistrationState::unknown;
    // The start value differs from 0, so a query that leaves it untouched isn't mistaken for a
    // gatekeeper being resolved.
    uint32_t sub_state = 4;
    logged(signalling::get_registration_state(account, protocol, &state, &sub_state));
    // A search for the gatekeeper is broken off rather than waited for. The wish and the request
    // stay set for the next step; if the logout can't begin, the login goes on below.
    if (state == registering && sub_state == resolving_the_gatekeeper && deregister(account, protocol) == 0) return 0;
    if (state == registered) {
        notify_register_state(protocol, account, registered, 0);
        // The client has its answer, so the request is settled. With unchanged settings next_step
        // now waits instead of registering anew; changed ones still take effect.
        line.asked = false;
    }
    return follow_wish(account, protocol);
}

}  // namespace zan
