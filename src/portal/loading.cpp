// Once the main account works, the client gets everything that the portal said, and the user's other accounts follow.

#include <algorithm>
#include <memory>
#include <utility>

#include "accounts/account_settings.h"
#include "accounts/registration.h"
#include "adapters/protocol/protocol_adapter.h"
#include "common/calls_of_account.h"
#include "common/log.h"
#include "common/protocol.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/telephone_system.h"
#include "events/accounts.h"
#include "events/service.h"
#include "platform/call_thread/call_thread.h"
#include "portal/attempt_settings.h"
#include "portal/portal.h"
#include "portal/save_login.h"
#include "portal/state.h"
#include "portal/worker.h"
#include "service_rights/service_rights.h"
#include "service_rights/waiting_rights.h"
#include "zan_call/errors.h"

namespace zan::portal {

namespace {

// Since the login somebody else may have taken the account over.
bool belongs_to(uint32_t account, const AccountReply& reply) {
    const SipAccountSettings* own = config::sip_account(account);
    return own && text_of(own->account.auth.number) == text_of(reply.record.stLogin.acUserNumber);
}

void take_replies(uint32_t first, uint32_t end) {
    for (uint32_t account = first; account < end; ++account) {
        OwnAccount& own = state.accounts[account];
        if (!own.reply || (own.is_saved && !belongs_to(account, *own.reply))) continue;
        // The client may have changed settings since they were saved.
        if (own.is_saved)
            logged(save_rights(account, *own.reply));
        else
            logged(save_reply(account, *own.reply, state.device));
        own.is_saved = true;
        own.is_further_line = account != main_account;
        tell_reply(account, *own.reply, state.device);
        tell_service_rights(account);
    }
}

void hand_settings_to_stack() {
    const auto config = std::make_unique<SipStartSettings>();
    if (const uint32_t result = get_sip_start_settings(config.get(), main_account); result != 0)
        LOG_ERROR("CallAccountGetSipCfg failed:0x%x!", result);
    else
        logged(sip::restart(config.get()));
}

void end_loading() {
    state.loads_rights = false;
    // Else the end of its registration does it.
    if (!state.accounts[main_account].attempt) begin_next(main_account);
}

void finish(std::span<const MoreNumber> named = {}) {
    // Without an answer the user goes on with the lines of the last login.
    if (state.accounts[main_account].reply) empty_unnamed_lines(named);
    constexpr uint32_t all_is_loaded = 5;
    const uint32_t moves_between_phones = state.device.bHasExtensionMobility;
    tell(events::new_config, 1, all_is_loaded, std::as_bytes(std::span(&moves_between_phones, 1)));
    hand_settings_to_stack();
    if (is_registered(main_account)) set_login_state(LoginState::rights_loaded);
    log_in_other_accounts();
    if (take_relogin_request())
        tell(events::relogin_request);
    else
        rights_are_loaded();
    end_loading();
}

void log_in_more(const std::shared_ptr<MoreNumbers>& more) {
    const auto known = static_cast<uint32_t>(more->reply.accounts.size());
    const bool posted = post_to_worker([more, known](const std::stop_token& stop) {
        log_in_more_numbers(more->attempt, more->reply, stop);
        call_thread::post([more, known, stop] {
            if (stop.stop_requested()) return;
            if (!state.wants_rights) return end_loading();
            const auto count = std::min<uint32_t>(more->reply.accounts.size(), account_count);
            for (uint32_t account = known; account < count; ++account)
                state.accounts[account].reply = more->reply.accounts[account];
            take_replies(known, count);
            finish(more->reply.more_numbers);
        });
    });
    if (!posted) finish(more->reply.more_numbers);
}

// Without a portal the client hears who logged in; the password is its own affair.
void tell_login() {
    struct {
        char number[256], name[256], password[256];
        uint32_t password_type, enabled;
    } login{};
    constexpr uint32_t who_logged_in = 4;
    const SipAccountSettings* own = config::sip_account(main_account);
    if (!own) return;
    copy_text(login.number, text_of(own->account.auth.number));
    copy_text(login.name, text_of(own->account.auth.username));
    login.password_type = own->account.password_type;
    login.enabled = own->account.enabled;
    tell(events::new_config, main_account, who_logged_in, std::as_bytes(std::span(&login, 1)));
    tell_service_rights(main_account);
}

void load() {
    if (!state.wants_rights) return end_loading();
    if (is_logged_in() && !is_by_uc_account()) {
        LOG_WARNING("Service Right already loaded.");
        return end_loading();
    }
    if (config::telephone_system(main_account).has_portal)
        take_replies(main_account, is_by_uc_account() ? account_count : 1);
    // What SIP servers told meanwhile is newer.
    replay_waiting_rights();
    if (!config::telephone_system(main_account).has_portal) tell_login();
    if (const auto more = std::exchange(state.more_numbers, nullptr))
        log_in_more(more);
    else
        finish();
}

}  // namespace

void empty_unnamed_lines(std::span<const MoreNumber> named) {
    for (uint32_t account = 0; account < account_count; ++account) {
        OwnAccount& own = state.accounts[account];
        if (!own.is_further_line || own.reply) continue;
        if (waits_for_its_login(named, text_of(config::sip_account(account)->account.auth.number))) continue;
        own.is_further_line = false;
        empty_account(account);
    }
}

Result load_rights() {
    // Behind everything that a login still asks the portal.
    const bool posted = post_to_worker([](const std::stop_token& stop) {
        call_thread::post([stop] {
            if (!stop.stop_requested()) load();
        });
    });
    state.loads_rights |= posted;
    state.wants_rights |= posted;
    return posted ? 0 : uint32_t{CALL_E_ERR_MESSAGE_ERROR};
}

}  // namespace zan::portal
