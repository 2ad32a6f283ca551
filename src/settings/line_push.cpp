/*
 * Hands stored SIP settings to the stack once more: an account's whole line, or values that the
 * stack holds once for all lines.
 */
#include "settings/line_push.h"

#include "accounts/account_settings.h"
#include "config/config_readers.h"
#include "platform/sip/sip_api.h"

namespace zan {

Result push_line(uint32_t account) {
    // The account logs what the stack refused, and its next registration tries again.
    logged(hand_over_to_sip(account, false));
    return 0;
}

// Without several users, account 0 answers for every line. Null leaves the stack as it was, and
// the push still returns 0.
static const SipAccountSettings* settings_for_all_lines(uint32_t account) {
    return config::sip_account(config::has_several_users() ? account : 0);
}

Result push_session_timer(uint32_t account) {
    if (const SipAccountSettings* own = settings_for_all_lines(account)) sip::set_session_timer(session_timer_of(*own));
    return 0;
}

Result push_repetition(uint32_t account) {
    if (const SipAccountSettings* own = settings_for_all_lines(account)) sip::set_repetition(repetition_of(*own));
    return 0;
}

}  // namespace zan
