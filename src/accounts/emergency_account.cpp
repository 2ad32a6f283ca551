// Calls for help go out by any account that reaches a server.
#include "accounts/account_settings.h"
#include "common/account_of_call.h"
#include "config/config_readers.h"
#include "platform/sip/sip_api.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

using Condition = bool(uint32_t account);

bool has_server(uint32_t account) { return check_sip_server(account) == 0; }

template <Condition is_usable>
bool may_help_answer(uint32_t account) {
    return is_usable(account) && sip::may_reach_help(account);
}

}  // namespace

Result select_emergency_account(uint32_t preferred, uint32_t* account) {
    if (!account) return CALL_E_ERR_PARAM_ERROR;
    if (!config::sip_account(0)) {
        *account = 0xFFFFFFFF;
        return 1;
    }
    const uint32_t start = preferred < account_count ? preferred : 0;
    // Where help was just called in vain, the others have their turn first. An emergency call that can't wait for a
    // registration may still reach a server without one.
    constexpr Condition* ways[] = {may_help_answer<is_registered>, is_registered, may_help_answer<has_server>,
                                   has_server};
    for (Condition* usable : ways)
        for (uint32_t step = 0; step < account_count; ++step)
            if (const uint32_t candidate = (start + step) % account_count; usable(candidate)) {
                *account = candidate;
                return 0;
            }
    return CALL_E_ERR_CONFIG_ERROR;
}

}  // namespace zan
