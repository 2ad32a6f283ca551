// The user counts as logged in as soon as the main account is registered; after a login through
// zan_call_authorize_account the rights have to be loaded, too.
#include "accounts/login_state.h"

#include "common/as_number.h"
#include "common/during_run.h"
#include "common/log.h"

namespace zan {

static DuringRun<LoginState> login_state;
static DuringRun<bool> expects_rights;

void set_login_state(LoginState state) {
    if (*login_state != state)
        LOG_INFO("login state changed from[%u] to [%u]", as_number(*login_state), as_number(state));
    *login_state = state;
}

void expect_rights() { *expects_rights = true; }
bool rights_are_expected() { return *expects_rights; }

bool is_logged_in() { return *login_state >= (*expects_rights ? LoginState::rights_loaded : LoginState::registered); }

}  // namespace zan
