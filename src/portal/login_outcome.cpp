// A registration has ended: the client hears how the login went, and the rights follow.

#include "accounts/registration.h"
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

namespace zan::portal {

namespace {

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
    if (!login_has_failed(main_account)) return;
    if (config::logout_enabled()) {
        if (!is_refusal(reason) || sip::tries_to_register(main_account)) return;
        LOG_WARNING("the line of account %u is shut down: the server refuses its registration with %u", main_account,
                    reason);
        stay_logged_out(main_account);
        logged(sip::end_subscriptions(main_account));
        logged(sip::shut_line_down(main_account));
    } else if (const SipAccountSettings* own = config::sip_account(main_account);
               rights_are_expected() && own && own->account.auth.username[0]) {
        logged(load_rights());
    }
}

}  // namespace

void on_login_result(uint32_t account, uint32_t reason) {
    // Before he is told: what he types afterwards is another login.
    if (reason == 0) forget_repeated_login(account);
    if (account == main_account && !is_logged_in()) {
        if (reason == 0)
            set_login_state(LoginState::registered);
        else
            call_thread::post([reason] { main_account_failed(reason); });
        tell(reason ? events::authorize_failed : events::authorize_success, login_error(reason));
        if (reason == 0 && rights_are_expected()) logged(load_rights());
        if (reason == 0 && !rights_are_expected()) replay_waiting_rights();
    } else if (reason == 0) {
        tell_service_rights(account);
    }
    // The stack is still busy with the answer, and the next login may wait already.
    call_thread::post([account] { registration_ended(account); });
}

}  // namespace zan::portal
