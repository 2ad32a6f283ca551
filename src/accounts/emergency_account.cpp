// Calls for help go out by any account that reaches a server.
#include "accounts/account_settings.h"
#include "common/account_of_call.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"

namespace zan {

Result select_emergency_account(uint32_t preferred, uint32_t* account) {
    if (!account) return CALL_E_ERR_PARAM_ERROR;
    if (!config::sip_account(0)) {
        *account = 0xFFFFFFFF;
        return 1;
    }
    const uint32_t start = preferred < account_count ? preferred : 0;
    // An emergency call that can't wait for a registration may still reach a server without one.
    constexpr bool (*ways[])(uint32_t) = {is_registered,
                                          [](uint32_t account) { return check_sip_server(account) == 0; }};
    for (const auto usable : ways)
        for (uint32_t step = 0; step < account_count; ++step)
            if (const uint32_t candidate = (start + step) % account_count; usable(candidate)) {
                *account = candidate;
                return 0;
            }
    return CALL_E_ERR_CONFIG_ERROR;
}

}  // namespace zan
