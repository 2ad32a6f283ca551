// Who an account is: its number, its password, and the other names people know it by.

#include "accounts/account_events.h"
#include "accounts/account_settings.h"
#include "accounts/registration.h"
#include "common/account_of_call.h"
#include "platform/crypto/crypto.h"
#include "platform/sip/sip_api.h"
#include "service_rights/service_rights.h"
#include "settings/groups.h"
#include "settings/line_push.h"
#include "settings/rows.h"

namespace zan {

namespace {

// The password is enciphered before anything is stored, so that a failure leaves the old login.
template <typename Account>
Result set_login(Account& account, const void* value) {
    Account changed = account;
    put(changed.auth, value);
    const uint32_t result = protect(changed.auth.password, changed.password_key);
    if (result != 0) {
        LOG_ERROR("Encrypt auth info failed!");
        return result;
    }
    account = changed;
    return 0;
}

template <typename Account>
Result get_login(const Account& account, Buffer out) {
    CALL_S_CFG_ACCOUNT_AUTH login = account.auth;
    std::string password = reveal(account.auth.password, account.password_key);
    std::memset(login.password, 0, sizeof(login.password));
    copy_text(login.password, password);
    const uint32_t result = take(login, out);
    crypto::wipe(password);
    crypto::wipe({reinterpret_cast<uint8_t*>(login.password), sizeof(login.password)});
    return result;
}

Result set_sip_login(uint32_t account, const void* value) {
    SipAccountRecord& own = config::sip_account(account)->account;
    const CALL_S_CFG_ACCOUNT_AUTH before = own.auth;
    const Result result = set_login(own, value);
    if (text_of(before.number) != text_of(own.auth.number)) {
        account_events.user_has_gone(account);
        forget_rights_of_user(account);
    }
    return result ? result : between_logins<Protocol::sip, for_account<push_line>>(value, account);
}

Result set_h323_login(uint32_t account, const void* value) {
    H323AccountRecord& own = config::h323_account(account)->account;
    if (const Result result = set_login(own, value)) return result;
    own.enabled = true;
    return between_logins<Protocol::h323, nothing_at_once>(value, account);
}

Result rename_account(uint32_t account, const char (&before)[256], const char (&now)[256]) {
    if (text_of(before) == text_of(now) || !is_registered(account)) return 0;
    // The registrar hears the new name at once.
    logged(sip::take_next_registration_as_refresh(account));
    logged(register_again(account, Protocol::sip));
    return 0;
}

// Only the digest is kept, as the conference server wants to see it.
Result set_conference_password(uint32_t account, const char* password) {
    SipAccountSettings* own = config::sip_account(account);
    if (!own || !password) {
        LOG_ERROR("Invalid param, ulSipAccountID:%u", account);
        return CALL_E_ERR_PARAM_ERROR;
    }
    copy_text(own->account.conference_password_digest,
              crypto::hex(crypto::digest(crypto::Digest::sha256, crypto::bytes(password)), crypto::Letters::upper));
    return 0;
}

constexpr SettingRow rows[] = {
    {CALL_D_CFG_ACCOUNT_AUTH_SIP, set_sip_login,
     [](uint32_t account, Buffer out) { return get_login(config::sip_account(account)->account, out); }},
    setting<&SipAccountRecord::enabled, between_logins<Protocol::sip, nothing_at_once>>(CALL_D_CFG_ACCOUNT_ENABLE_SIP),
    on_change<&SipAccountRecord::label, rename_account>(CALL_D_CFG_ACCOUNT_LABEL_NAME),
    setting<&SipAccountRecord::uc_account>(CALL_D_CFG_ACCOUNT_UCACCOUNT),
    only_kept(setting<&SipAccountRecord::pgm_number>(CALL_D_CFG_ACCOUNT_PGMNUMBER)),
    setting<&SipAccountRecord::joint_number>(CALL_D_CFG_ACCOUNT_JOINT_NUM),
    write_only({CALL_D_CFG_ACCOUNT_CONFPWD,
                [](uint32_t account, const void* value) {
                    return set_conference_password(account, static_cast<const char*>(value));
                },
                nullptr}),
    only_kept(setting<&SipAccountRecord::staff_id>(CALL_D_CFG_ACCOUNT_STAFFID)),
    {CALL_D_CFG_ACCOUNT_AUTH_H323, set_h323_login,
     [](uint32_t account, Buffer out) { return get_login(config::h323_account(account)->account, out); }},
    setting<&H323AccountRecord::enabled, between_logins<Protocol::h323, nothing_at_once>>(
        CALL_D_CFG_ACCOUNT_ENABLE_H323),
    setting<&SipAccountRecord::password_type>(CALL_D_CFG_ACCOUNT_PASSWORD_TYPE),
};

constexpr SettingGroup by_row = group_of_rows<10, rows, CALL_E_ERR_PARAM_ERROR>();

bool exists(uint32_t account) {
    if (config::sip_account(account)) return true;
    LOG_ERROR("Invalid param, ulAccountID:%u", account);
    return false;
}

Result set_account(uint32_t id, const void* value) { return exists(id & 0xFF) ? by_row.set(id, value) : 1; }
Result get_account(uint32_t id, Buffer out) { return exists(id & 0xFF) ? by_row.get(id, out) : 1; }

}  // namespace

constinit const SettingGroup account_group = {by_row.number, set_account,    get_account,
                                              nullptr,       by_row.is_used, of_each_account};

}  // namespace zan
