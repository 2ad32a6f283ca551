// The accounts: their ids, names and SIP settings.

#include <algorithm>
#include <numeric>

#include "common/log.h"
#include "common/text.h"
#include "config/account_names.h"
#include "config/config_readers.h"
#include "config/store.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

std::array<char[128], account_count> user_names;

template <auto Member>
uint32_t sip_setting(uint32_t account, uint32_t missing) {
    const SipAccountSettings* own = CallConfigGetSipAccount(account);
    return own ? own->sip.*Member : missing;
}

}  // namespace

void forget_account_names() {
    for (auto& name : user_names) name[0] = 0;
}

uint32_t CallConfigSetAccountUserName(const AccountUserName* names, uint32_t count) {
    if (!names || count == 0) {
        LOG_ERROR(" param error:ulDataNum[%u],pstUserName[%p]", count, static_cast<const void*>(names));
        return 1;
    }
    for (uint32_t i = 0; i < count; ++i) {
        if (names[i].account < account_count)
            copy_text(user_names[names[i].account], text_of(names[i].name));
        else
            LOG_WARNING(" error:ulAccountID[%u],ulCurDataNum[%u]", names[i].account, i);
    }
    return 0;
}

const CALL_S_CFG_SERVER* CallConfigGetServerCfgInfo(uint32_t account) {
    const SipAccountSettings* own = CallConfigGetSipAccount(account);
    return own ? &own->registrar : nullptr;
}

uint32_t CallConfigGetSipAccountInfo(uint32_t account, CALL_S_CFG_SIP_ACCOUNT* record) {
    const SipAccountSettings* own = CallConfigGetSipAccount(account);
    if (!own || !record) return CALL_E_ERR_PARAM_ERROR;
    *record = own->account;
    return 0;
}

uint32_t CallConfigGetH323AccountInfo(uint32_t account, CALL_S_CFG_H323_ACCOUNT* record) {
    const H323AccountSettings* own = CallConfigGetH323Account(account);
    if (!own || !record) return CALL_E_ERR_PARAM_ERROR;
    *record = own->account;
    return 0;
}

uint32_t CallConfigGetAccountTransportMode(uint32_t account, uint32_t* mode) {
    const SipAccountSettings* own = CallConfigGetSipAccount(account);
    if (!own || !mode) return CALL_E_ERR_PARAM_ERROR;
    *mode = own->sip.transport_mode;
    return 0;
}

uint32_t CallConfigGetServiceCfg(uint32_t account, call_s_serviceright_cfg* record) {
    const SipAccountSettings* own = CallConfigGetSipAccount(account);
    if (!own || !record) {
        LOG_ERROR("Invalid param, pstServiceRightCfg:%p, ulSipAccountID:%u", static_cast<void*>(record), account);
        return CALL_E_ERR_PARAM_ERROR;
    }
    *record = own->rights;
    return 0;
}

uint32_t CallConfigGetSipRtpRedirection() { return sip_setting<&SipSettings::rtp_redirection>(0, 0); }

uint32_t CallConfigSipTransModeIsUseTunl() {
    constexpr uint32_t through_vpn_gateway = 4;
    return sip_setting<&SipSettings::transport_mode>(0, 0) == through_vpn_gateway ? 1 : 0;
}

uint32_t CallConfigGetSipRejectType(uint32_t account) { return sip_setting<&SipSettings::reject_type>(account, 6); }

uint32_t CallConfigGetSipRejectVideoType(uint32_t account) {
    return sip_setting<&SipSettings::reject_video_type>(account, 2);
}

uint32_t CallConfigGetCorpDirSubState(uint32_t account) {
    return sip_setting<&SipSettings::corporate_directory>(account, 2);
}

uint32_t CallConfigGetPresenceSubEnable(uint32_t account) { return sip_setting<&SipSettings::presence>(account, 2); }

}  // namespace zan
