#include "portal/portal.h"

#include <cstring>
#include <utility>

#include "accounts/login_state.h"
#include "accounts/registration.h"
#include "common/log.h"
#include "common/protocol.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/telephone_system.h"
#include "platform/call_thread/call_thread.h"
#include "portal/answer.h"
#include "portal/attempt_settings.h"
#include "portal/state.h"
#include "portal/worker.h"
#include "service_rights/waiting_rights.h"
#include "zan_call/config_ids.h"
#include "zan_call/errors.h"

namespace zan::portal {

State state;

namespace {

// ---- How an attempt begins

void ask_portal(const AttemptPointer& attempt, const std::stop_token& stop) {
    const auto login = std::make_shared<const LoginResult>(log_in_at_portal(*attempt, stop));
    call_thread::post([=] {
        if (!stop.stop_requested()) take_answer(*attempt, *login);
    });
    if (login->error) return;
    std::vector<AccountParameters> parameters;
    for (const AccountReply& account : login->reply.accounts)
        parameters.push_back(
            ask_for_parameters(*attempt, login->servers.active(),
                               attempt->by_uc_account ? account.record.stLogin.acUserNumber : attempt->number, stop));
    call_thread::post([=] {
        if (!stop.stop_requested()) take_parameters(*attempt, parameters);
    });
}

Result begin_at_portal(const AttemptPointer& attempt) {
    if (!read_settings(*attempt)) return CALL_E_ERR_AA_NO_SERVER;
    attempt->by_uc_account = is_by_uc_account();
    // What an earlier login brought belongs to whoever logged in then.
    if (attempt->by_uc_account) state.more_numbers = nullptr;
    const bool is_main = attempt->account == main_account;
    for (uint32_t account = 0; account < account_count; ++account)
        if (OwnAccount& own = state.accounts[account];
            account == attempt->account || attempt->by_uc_account || (is_main && own.is_further_line))
            own.forget_reply();
    // Whoever has logged out takes his further lines with him, also when the next user isn't let in.
    if (is_main && state.user != attempt->number && !is_registered(main_account)) empty_unnamed_lines();

    std::stop_source& questions = state.accounts[attempt->account].questions;
    questions = {};
    const bool posted = post_to_worker([attempt, questions](const std::stop_token& cancelled) mutable {
        const std::stop_callback cancel(cancelled, [&questions] { questions.request_stop(); });
        ask_portal(attempt, questions.get_token());
    });
    return posted ? 0 : uint32_t{CALL_E_ERR_MESSAGE_ERROR};
}

Result begin_directly(const Attempt& attempt) {
    if (!is_logged_in()) take_what_was_typed(attempt);
    return log_account_in(attempt.account, Protocol::sip);
}

Result begin(const AttemptPointer& attempt) {
    const uint32_t account = attempt->account;
    // One login with a UC account brings the settings of all.
    if (!config::telephone_system(account).has_portal || (is_by_uc_account() && account != main_account))
        return begin_directly(*attempt);
    AttemptPointer& running = state.accounts[account].attempt;
    running = attempt;
    const uint32_t result = begin_at_portal(attempt);
    if (result != 0) running = nullptr;
    return result;
}

}  // namespace

void begin_next(uint32_t account) {
    const AttemptPointer next = std::exchange(state.accounts[account].next, nullptr);
    if (!next) return;
    LOG_INFO("account %u logs in with what was typed meanwhile", account);
    if (account == main_account) set_login_state(LoginState::logged_out);
    if (const uint32_t error = begin(next)) fail(account, error);
}

// ---- From outside

Result start() {
    start_workers();
    return 0;
}

void stop() {
    stop_workers();
    state = {};
    forget_waiting_rights();
}

Result log_in(uint32_t account, const char* number, const char* name, const char* password) {
    LOG_INFO("Start authorize now!sipid[%u]", account);
    if (const uint32_t result = check_network(account)) return result;
    if (account >= account_count || text_or_empty(number).empty() || !config::sip_account(account))
        return CALL_E_ERR_PARAM_ERROR;
    expect_rights();
    if (account != main_account && !is_logged_in()) {
        LOG_ERROR("main account should authorize success first!!!");
        return CALL_E_ERR_ERROR;
    }
    const auto attempt = std::make_shared<Attempt>();
    attempt->account = account;
    attempt->number = number;
    attempt->name = text_or_empty(name).empty() ? number : name;
    attempt->password = text_or_empty(password);
    if (state.accounts[account].attempt || (account == main_account && state.loads_rights)) {
        LOG_INFO("account %u is in aa", account);
        state.accounts[account].next = attempt;
        return 0;
    }
    return begin(attempt);
}

static Result log_in_again(uint32_t account) {
    const SipAccountSettings* settings = config::sip_account(account);
    if (!settings || !settings->account.auth.number[0]) return CALL_E_ERR_PARAM_ERROR;
    CALL_S_CFG_ACCOUNT_AUTH own{};
    logged(config::get(CALL_D_CFG_ACCOUNT_AUTH_SIP | account, &own));
    if (account == main_account && is_by_uc_account() && settings->account.uc_account[0]) {
        copy_text(own.number, text_of(settings->account.uc_account));
        logged(config::get(CALL_D_CFG_LOGIN_PREPASSWORD, &own.password));
    }
    const uint32_t result = log_in(account, own.number, own.username, own.password);
    explicit_bzero(&own, sizeof(own));
    return result;
}

void log_in_other_accounts() {
    using namespace std::chrono_literals;
    auto delay = 0ms;
    for (uint32_t account = 1; account < account_count; ++account) {
        const SipAccountSettings* settings = config::sip_account(account);
        if (!settings || !settings->account.auth.number[0]) continue;
        call_thread::after(delay += 100ms, [account] {
            if (const uint32_t result = log_in_again(account))
                LOG_ERROR("account %u can't log in: 0x%x", account, result);
        });
    }
}

void cancel() {
    cancel_work();
    state.more_numbers = nullptr;
    state.loads_rights = false;
    for (OwnAccount& own : state.accounts) own.attempt = own.next = nullptr;
}

// Whoever comes next doesn't wait for a portal that keeps silent about this user.
void give_up(uint32_t account) {
    OwnAccount& own = state.accounts[account];
    own.attempt = own.next = nullptr;
    own.questions.request_stop();
    if (account == main_account) state.wants_rights = false;
}

void forget_repeated_login(uint32_t account) {
    const AttemptPointer& done = state.accounts[account].attempt;
    AttemptPointer& next = state.accounts[account].next;
    if (done && next && done->number == next->number && done->name == next->name && done->password == next->password)
        next = nullptr;
}

void registration_ended(uint32_t account) {
    state.accounts[account].attempt = nullptr;
    if (account != main_account || !state.loads_rights) begin_next(account);
}

}  // namespace zan::portal
