// The server sends an account away, or wants it to log in anew.

#include "accounts/account_events.h"
#include "accounts/line_record.h"
#include "accounts/registration.h"
#include "common/account_of_call.h"
#include "common/calls_of_account.h"
#include "config/config_readers.h"
#include "events/accounts.h"

namespace zan {

static void force_out(uint32_t account) {
    LineRecord& line = line_record(account, Protocol::sip);
    line.wants_login = line.asked = false;
    line.is_leaving = true;  // whoever logs in from now on waits for the end of it
    account_events.user_has_gone(account);
    call_thread::post([account] { begin_leaving(account, Protocol::sip); });
}

// Somebody logged in to the account elsewhere.
void on_log_out(uint32_t account) {
    RegistrationState state = unregistered;
    if (get_registration_state(account, Protocol::sip, &state)) return;
    // A server also tells of the logout that this side asked for.
    if (state != registered) return;
    if (account == 0 && config::logout_enabled())
        tell(events::logout);  // the client logs out by itself
    else
        force_out(account);
    CALL_S_FORCE_UNREG_INFO info{};
    info.bIsKickOff = 1;
    tell(events::forced_logout, account, info);
}

void on_relogin_request(uint32_t account) {
    if (account >= account_count) return;
    if (all_calls_free()) return tell(events::relogin_request);
    request_relogin_after_calls();
}

}  // namespace zan
