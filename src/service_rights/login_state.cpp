// The user counts as logged in as soon as the main account is registered.

#include "absent/portal.h"
#include "common/during_run.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "events/accounts.h"
#include "service_rights/service_rights.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

constexpr uint32_t logged_out = 0, logged_in = 2;
constexpr uint32_t main_account = 0;

DuringRun<uint32_t> login_state;

uint32_t login_error(uint32_t reason) {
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

}  // namespace

void set_login_state(uint32_t state) {
    if (*login_state != state) LOG_INFO("login state changed from[%u] to [%u]", *login_state, state);
    *login_state = state;
}

uint32_t is_logged_in() { return *login_state >= logged_in; }

void on_login_result(uint32_t account, uint32_t reason) {
    if (account == main_account && !is_logged_in()) {
        if (reason == 0) set_login_state(logged_in);
        tell(reason ? events::authorize_failed : events::authorize_success, login_error(reason));
    } else if (reason == 0) {
        tell_service_rights(account, __func__, __LINE__);
    }
    set_portal_login_running(account, 0);
}

uint32_t tell_service_rights(uint32_t account, const char* caller, uint32_t line) {
    call_s_serviceright_cfg rights{};
    if (config::get_service_rights(account, &rights) != 0) {
        LOG_ERROR("%s(%u): no service rights of account %u", caller, line, account);
        return CALL_E_ERR_PARAM_ERROR;
    }
    std::string granted, registered;
    for (const call_s_service_info& right : rights.rights) {
        granted += right.right ? '1' : '0';
        registered += right.registered ? '1' : '0';
    }
    LOG_INFO("%s(%u): Right: %s, Register: %s", caller, line, granted.c_str(), registered.c_str());
    return tell(events::new_service_right, account, rights);
}

}  // namespace zan
