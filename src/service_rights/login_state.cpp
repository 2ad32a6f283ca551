// The user counts as logged in as soon as the main account is registered; after a login through
// zan_call_authorize_account the rights have to be loaded, too.

#include "accounts/registration.h"
#include "common/as_number.h"
#include "common/during_run.h"
#include "common/log.h"
#include "common/protocol.h"
#include "config/config_readers.h"
#include "events/accounts.h"
#include "platform/call_thread/call_thread.h"
#include "platform/sip/sip_api.h"
#include "portal/portal.h"
#include "service_rights/service_rights.h"
#include "service_rights/waiting_rights.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

DuringRun<LoginState> login_state;
DuringRun<bool> expects_rights;

Result login_error(uint32_t reason) {
    switch (reason) {
        case 0:
            return 0;
        case 403:
            return CALL_E_ERR_AA_PASSWORD_WRONG;
        case 404:
            return CALL_E_ERR_AA_USER_WRONG;
        case 408:
            return CALL_E_ERR_AA_TIMEOUT;
        default:
            return CALL_E_ERR_AA_LOGIN_FAILED;
    }
}

// A server that isn't there says nothing against the user: it is asked again.
bool is_refusal(uint32_t reason) { return reason < 500 && reason != 408; }

// The client shows the login again; or it goes on with the rights that it knows.
void main_account_failed(uint32_t reason) {
    if (config::logout_enabled()) {
        if (!is_refusal(reason)) return;
        LOG_WARNING("the line of account %u is shut down: the server refuses its registration with %u", main_account,
                    reason);
        stay_logged_out(main_account);
        logged(sip::end_subscriptions(main_account));
        logged(sip::shut_line_down(main_account));
    } else if (const SipAccountSettings* own = config::sip_account(main_account);
               *expects_rights && own && own->account.auth.username[0]) {
        logged(portal::load_rights());
    }
}

}  // namespace

void set_login_state(LoginState state) {
    if (*login_state != state)
        LOG_INFO("login state changed from[%u] to [%u]", as_number(*login_state), as_number(state));
    *login_state = state;
}

void expect_rights() { *expects_rights = true; }

bool is_logged_in() { return *login_state >= (*expects_rights ? LoginState::rights_loaded : LoginState::registered); }

void on_login_result(uint32_t account, uint32_t reason) {
    if (account == main_account && !is_logged_in()) {
        if (reason == 0)
            set_login_state(LoginState::registered);
        else
            call_thread::post([reason] { main_account_failed(reason); });
        tell(reason ? events::authorize_failed : events::authorize_success, login_error(reason));
        if (reason == 0 && *expects_rights) logged(portal::load_rights());
        if (reason == 0 && !*expects_rights) replay_waiting_rights();
    } else if (reason == 0) {
        tell_service_rights(account, __func__, __LINE__);
    }
    // The stack is still busy with the answer, and the next login may wait already.
    call_thread::post([account, reason] { portal::registration_ended(account, reason == 0); });
}

void tell_service_rights(uint32_t account, const char* caller, uint32_t line) {
    call_s_serviceright_cfg rights{};
    if (config::get_service_rights(account, &rights) != 0) {
        LOG_ERROR("%s(%u): no service rights of account %u", caller, line, account);
        return;
    }
    std::string granted, registered;
    for (const call_s_service_info& right : rights.rights) {
        granted += right.right ? '1' : '0';
        registered += right.registered ? '1' : '0';
    }
    LOG_INFO("%s(%u): Right: %s, Register: %s", caller, line, granted.c_str(), registered.c_str());
    tell(events::new_service_right, account, rights);
}

}  // namespace zan
