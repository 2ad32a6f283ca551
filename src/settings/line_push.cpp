#include "settings/line_push.h"

#include "accounts/account_settings.h"
#include "adapters/protocol/protocol_adapter.h"
#include "config/config_readers.h"

namespace zan {

uint32_t push_line(uint32_t account) {
    // The account logs what the stack refused, and its next registration tries again.
    CallAccountSetAllSipInfo(account, 0);
    return 0;
}

uint32_t push_stack_settings(uint32_t account) {
    const SipAccountSettings* own = CallConfigGetSipAccount(CallConfigIsMutiUsed() ? account : 0);
    if (!own) return 0;
    SIP_S_STACK_CFG settings;
    settings.ulT1 = own->sip.t1;
    settings.ulT2 = own->sip.t2;
    settings.bEnableSessionTimer = own->sip.session_timer;
    settings.ulSessionExpires = own->sip.session_time;
    settings.ulSessionUpdateMode = own->sip.session_update_mode;
    settings.ulDscpValue = CallConfigGetSipDscp(account);
    SIP_SetSipStackCfg(&settings);
    return 0;
}

}  // namespace zan
