// The user counts as logged in as soon as the main account is registered.

#include "common/during_run.h"
#include "absent/portal.h"
#include "common/log.h"
#include "events/events.h"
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

void ServiceRightSetLoginState(uint32_t state) {
    if (*login_state != state) LOG_INFO("login state changed from[%u] to [%u]", *login_state, state);
    *login_state = state;
}

uint32_t ServiceRightIsLoggedIn() { return *login_state >= logged_in; }

void ServiceRightOnRegisterResult(uint32_t account, uint32_t reason) {
    if (account == main_account && !ServiceRightIsLoggedIn()) {
        if (reason == 0) ServiceRightSetLoginState(logged_in);
        CALL_NotifyAuthorizeResult(login_error(reason));
    } else if (reason == 0) {
        CALL_NotifyNewServiceRightD(account, __func__, __LINE__);
    }
    ServiceRightSetInAuth(account, 0);
}

}  // namespace zan
