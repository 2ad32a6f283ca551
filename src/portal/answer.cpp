/*
 * Decides on the call thread how a login goes on once the portal has answered. take_answer() leads
 * to one of three ends: the attempt fails, it goes on with local settings because the portal is
 * down, or the reply is kept, saved and used to register. All of them work on the shared `state`,
 * whose attempt pointer tells whether the answer is still wanted.
 */
#include "portal/answer.h"

#include <cstring>
#include <utility>

#include "accounts/login_state.h"
#include "accounts/registration.h"
#include "common/log.h"
#include "common/protocol.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/store.h"
#include "events/accounts.h"
#include "events/service.h"
#include "portal/portal.h"
#include "portal/save_login.h"
#include "portal/state.h"
#include "zan_call/config_ids.h"
#include "zan_call/errors.h"

namespace zan::portal {

// The attempt is cleared before anything else, so that the next one can begin. Only a main account
// that isn't logged in is reported to the client; a failed repetition leaves the running login
// alone.
void fail(uint32_t account, uint32_t error) {
    LOG_ERROR("account %u can't log in at the portal: 0x%x", account, error);
    state.accounts[account].attempt = nullptr;
    if (account == main_account && !is_logged_in()) {
        stay_logged_out(main_account);
        tell(events::authorize_failed, error);
    }
    begin_next(account);
    // Without a logout the other accounts don't depend on the main one, so they log in even though
    // it failed.
    if (account == main_account && !config::logout_enabled()) log_in_other_accounts();
}

namespace {

void register_or_fail(uint32_t account) {
    if (const uint32_t error = log_account_in(account, Protocol::sip)) fail(account, error);
}

bool was_logged_in_before(const Attempt& attempt) {
    SecretText password{};
    logged(config::get(CALL_D_CFG_LOGIN_PREPASSWORD, &password));
    const bool same =
        attempt.number == text_of(conference_settings()->previous_account) && attempt.password == text_of(password);
    // A plain memset could be optimized away, as nobody reads the password afterwards.
    explicit_bzero(password, sizeof(password));
    return same;
}

// Somebody else's further lines don't wait until the rights are loaded: his callers would reach this user.
void take_main_account_over(const Attempt& attempt) {
    // Other accounts stop at the first condition and leave state.user alone. For the main account
    // the new number is stored in any case, but lines are emptied only if it differs.
    if (attempt.account == main_account && std::exchange(state.user, attempt.number) != attempt.number)
        empty_unnamed_lines();
}

void go_on_without_portal(const Attempt& attempt) {
    LOG_WARNING("account %u: the portal is down", attempt.account);
    // A newer attempt is waiting, so this one gives way instead of registering with older data.
    // The caller has to keep the attempt alive, as its account is still read after `state` lets go
    // of it.
    if (state.accounts[attempt.account].next) {
        state.accounts[attempt.account].attempt = nullptr;
        return begin_next(attempt.account);
    }
    // A UC account is no telephone number: its user goes on with the numbers of the last login.
    if (!attempt.by_uc_account) {
        take_what_was_typed(attempt);
    } else if (!was_logged_in_before(attempt)) {
        LOG_ERROR("AA local auth not match!");
        return fail(attempt.account, CALL_E_ERR_AA_CONNECT_ERROR);
    }
    take_main_account_over(attempt);
    register_or_fail(attempt.account);
}

// ---- The portal's answer

void keep(const Attempt& attempt, const LoginResult& login) {
    state.device = login.device;
    uint32_t account = attempt.account;
    // The replies belong to consecutive accounts from that of the attempt: two replies to account
    // 2 go to 2 and 3. Those beyond the last account are dropped.
    for (const AccountReply& reply : login.reply.accounts)
        if (account < account_count) state.accounts[account++].reply = reply;
    if (login.reply.more_numbers.empty()) return;
    state.more_numbers = std::make_shared<MoreNumbers>(MoreNumbers{attempt, login.reply});
    state.more_numbers->attempt.servers = login.servers;
}

}  // namespace

void take_what_was_typed(const Attempt& attempt) {
    CALL_S_CFG_ACCOUNT_AUTH own{};
    copy_text(own.number, attempt.number);
    copy_text(own.username, attempt.name);
    copy_text(own.password, attempt.password);
    // The setting's number carries the account in its low bits.
    logged(config::set(CALL_D_CFG_ACCOUNT_AUTH_SIP | attempt.account, &own));
    explicit_bzero(&own, sizeof(own));
    const uint32_t on = 1;
    logged(config::set(CALL_D_CFG_ACCOUNT_ENABLE_SIP | attempt.account, &on));
}

void take_answer(const Attempt& attempt, const LoginResult& login) {
    // Meanwhile the user may have logged out.
    if (state.accounts[attempt.account].attempt.get() != &attempt) return;
    if (login.error && login.portal_is_down) return go_on_without_portal(attempt);
    if (login.error) return fail(attempt.account, login.error);

    keep(attempt, login);
    take_main_account_over(attempt);
    // keep() has to come first: it fills the reply that is read here.
    const AccountReply& reply = *state.accounts[attempt.account].reply;
    logged(save_reply(attempt.account, reply, state.device));
    state.accounts[attempt.account].is_saved = true;
    // The user was logged in already, so the client has to learn what changed. After a UC login
    // the rights are loaded anew; otherwise the reply itself is told.
    if (is_logged_in()) {
        constexpr uint32_t logged_in_again = 5;
        if (attempt.by_uc_account) {
            logged(load_rights());
        } else {
            tell_reply(attempt.account, reply, state.device);
            tell(events::new_config, attempt.account, logged_in_again, {});
        }
    }
    register_or_fail(attempt.account);
}

void take_parameters(const Attempt& attempt, const std::vector<AccountParameters>& parameters) {
    uint32_t account = attempt.account;
    for (const AccountParameters& own : parameters) {
        // Counts accounts as keep() does, so both lists need the same order. It ends at the first
        // account without a reply.
        if (account == account_count || !state.accounts[account].reply) return;
        own.add_to(state.accounts[account++].reply->record);
    }
}

}  // namespace zan::portal
