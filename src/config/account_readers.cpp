// The accounts: their ids, names and SIP settings.

#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/read.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

std::array<char[128], account_count> user_names;

template <auto Member>
ValueAt<Member> sip_setting(uint32_t account, ValueAt<Member> missing = {}) {
    const SipAccountSettings* own = config::sip_account(account);
    return own ? own->sip.*Member : missing;
}

}  // namespace

void config::forget_user_names() {
    for (auto& name : user_names) name[0] = 0;
}

Result config::set_user_names(const AccountUserName* names, uint32_t count) {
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

Result config::get_sip_account_record(uint32_t account, SipAccountRecord* record) {
    const SipAccountSettings* own = sip_account(account);
    if (!own || !record) return CALL_E_ERR_PARAM_ERROR;
    *record = own->account;
    return 0;
}

Result config::get_h323_account_record(uint32_t account, H323AccountRecord* record) {
    const H323AccountSettings* own = h323_account(account);
    if (!own || !record) return CALL_E_ERR_PARAM_ERROR;
    *record = own->account;
    return 0;
}

uint32_t config::transport_mode(uint32_t account) {
    const auto first = sip_setting<&SipSettings::transport_mode>(0);
    return sip_setting<&SipSettings::transport_mode>(account).value_or(first.value_or(0));
}

Result config::get_service_rights(uint32_t account, call_s_serviceright_cfg* record) {
    const SipAccountSettings* own = sip_account(account);
    if (!own || !record) {
        LOG_ERROR("Invalid param, pstServiceRightCfg:%p, ulSipAccountID:%u", static_cast<void*>(record), account);
        return CALL_E_ERR_PARAM_ERROR;
    }
    *record = own->rights;
    return 0;
}

bool config::rtp_redirection() { return sip_setting<&SipSettings::rtp_redirection>(0); }

uint32_t config::sip_reject_type(uint32_t account) { return sip_setting<&SipSettings::reject_type>(account, 6); }

uint32_t config::sip_reject_video_type(uint32_t account) {
    return sip_setting<&SipSettings::reject_video_type>(account, 2);
}

bool config::directory_subscription_enabled(uint32_t account) {
    return sip_setting<&SipSettings::corporate_directory>(account, true);
}

bool config::presence_subscription_enabled(uint32_t account) {
    return sip_setting<&SipSettings::presence>(account, true);
}

}  // namespace zan
