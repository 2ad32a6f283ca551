#include "settings/line_push.h"

#include "accounts/account_settings.h"
#include "adapters/protocol/protocol_adapter.h"
#include "config/config_readers.h"

namespace zan {

uint32_t push_line(uint32_t account) {
    // The account logs what the stack refused, and its next registration tries again.
    hand_over_to_sip(account, 0);
    return 0;
}

uint32_t push_stack_settings(uint32_t account) {
    const SipAccountSettings* own = config::sip_account(config::has_several_users() ? account : 0);
    if (!own) return 0;
    SipStackSettings settings;
    settings.t1 = own->sip.t1;
    settings.t2 = own->sip.t2;
    settings.uses_session_timer = own->sip.session_timer;
    settings.session_expires = own->sip.session_time;
    settings.session_update_mode = own->sip.session_update_mode;
    settings.dscp_value = config::sip_dscp(account);
    sip::set_stack_settings(&settings);
    return 0;
}

}  // namespace zan
