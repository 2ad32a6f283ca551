// What the settings can answer only together with the accounts' registrations and calls.

#include "accounts/account_settings.h"
#include "common/account_of_call.h"
#include "common/calls_of_account.h"
#include "common/log.h"
#include "common/service_right.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"
#include "zan_call/service_rights.h"

namespace zan::config {

bool can_be_set_now(uint32_t account) {
    if (!has_several_users() || !other_accounts_have_calls(account) || !account_is_idle(account)) return true;
    LOG_INFO("somebody else has a call: the setting of account %u waits for its own", account);
    return false;
}

Result select_emergency_account(uint32_t preferred, uint32_t* account) {
    if (!account) return CALL_E_ERR_PARAM_ERROR;
    if (!sip_account(0)) {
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

Result get_service_right(uint32_t account, ServiceRight right, call_s_service_info* record) {
    const SipAccountSettings* own = sip_account(account);
    if (!own || !record) return CALL_E_ERR_PARAM_ERROR;
    if (!is_registered(account)) return CALL_E_ERR_UNREGISTERED;
    *record = entry_of(right, own->rights);
    return 0;
}

}  // namespace zan::config
