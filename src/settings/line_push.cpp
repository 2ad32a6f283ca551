#include "settings/line_push.h"

#include "accounts/account_settings.h"
#include "adapters/protocol/protocol_adapter.h"
#include "config/config_readers.h"

namespace zan {

Result push_line(uint32_t account) {
    // The account logs what the stack refused, and its next registration tries again.
    logged(hand_over_to_sip(account, false));
    return 0;
}

Result push_stack_settings(uint32_t account) {
    const SipAccountSettings* own = config::sip_account(config::has_several_users() ? account : 0);
    if (!own) return 0;
    SipStackSettings settings = sip_stack_settings(*own);
    settings.dscp_value = config::sip_dscp(account);
    logged(sip::set_stack_settings(&settings));
    return 0;
}

}  // namespace zan
