// Registering accounts, and logging in to the portal that knows their settings.

#include "api/argument_checks.h"
#include "api/request_frame.h"
#include "common/log.h"
#include "common/text.h"
#include "zan_call/accounts.h"
#include "zan_call/calls.h"
#include "zan_call/config.h"

using namespace zan;

namespace {

// The password is wiped when the record goes.
struct Login : CALL_S_CFG_ACCOUNT_AUTH {
    Login(const char* number, const char* name, const char* password) : CALL_S_CFG_ACCOUNT_AUTH{} {
        copy_text(this->number, text_or_empty(number));
        copy_text(username, text_or_empty(name));
        copy_text(this->password, text_or_empty(password));
    }
    ~Login() { explicit_bzero(password, sizeof password); }
    Login(const Login&) = delete;

    const CALL_S_CFG_ACCOUNT_AUTH* record() const { return this; }
};

uint32_t store_login(const Login& login, const CALL_S_REGISTER_MODE& mode) {
    if (mode.protocol == CALL_E_PROTOCOL_SIP) return zan_call_set_cfg(CALL_D_CFG_ACCOUNT_AUTH_SIP, login.record());
    return zan_call_set_cfg(CALL_D_CFG_H323_REGISTE_YTPE, &mode.register_type) |
           zan_call_set_cfg(CALL_D_CFG_ACCOUNT_AUTH_H323, login.record());
}

// 0: account 0 has this number.
uint32_t compare_first_account(const char* number) {
    Login stored(nullptr, nullptr, nullptr);
    if (const uint32_t result =
            zan_call_get_cfg(CALL_D_CFG_ACCOUNT_AUTH_SIP, static_cast<CALL_S_CFG_ACCOUNT_AUTH*>(&stored),
                             sizeof(CALL_S_CFG_ACCOUNT_AUTH)))
        return result;
    if (text_of(stored.number) == number) return 0;
    LOG_ERROR("the account is not registered yet!");
    return 1;
}

}  // namespace

uint32_t zan_call_register(const char* number, const char* name, const char* password) {
    if (!check_zan_call_register(number, name, password)) return CALL_E_ERR_PARAM_ERROR;
    const CALL_S_REGISTER_MODE mode{CALL_E_PROTOCOL_SIP, 1};
    return reported(zan_call_register_with_protocol(number, name, password, &mode));
}

uint32_t zan_call_register_with_protocol(const char* number, const char* name, const char* password,
                                         const CALL_S_REGISTER_MODE* mode) {
    if (!number || !name || !password || !mode) {
        LOG_ERROR("Invalid param, number, name, password or register mode NULL !");
        return 1;
    }
    if (mode->protocol > CALL_E_PROTOCOL_H323) {
        LOG_ERROR("Invalid parameter! protocol type: %u", mode->protocol);
        return CALL_E_ERR_PARAM_ERROR;
    }
    if (const uint32_t result = store_login({number, name, password}, *mode)) {
        LOG_ERROR("set cfg fail: 0x%x", result);
        return CALL_E_ERR_CONFIG_ERROR;
    }
    return ask(CALL_E_MSG_REGISTER_ACCOUNT, {0, mode->protocol});
}

uint32_t zan_call_register_for_account(uint32_t accountid) { return ask(CALL_E_MSG_REGISTER_ACCOUNT, {accountid}); }

uint32_t zan_call_deregister(const char* number) {
    if (!check_zan_call_deregister(number)) return CALL_E_ERR_PARAM_ERROR;
    if (const uint32_t result = compare_first_account(number)) return result;
    return reported(zan_call_deregister_for_account(0));
}

uint32_t zan_call_deregister_for_account(uint32_t accountid) {
    return zan_call_deregister_advance(accountid, CALL_E_PROTOCOL_SIP);
}

uint32_t zan_call_deregister_advance(uint32_t accountid, uint32_t protocol) {
    return ask(CALL_E_MSG_DEREGISTER_ACCOUNT, {accountid, 1, protocol});
}

uint32_t zan_call_deregister_with_protocol(uint32_t protocol) {
    if (protocol >= CALL_E_PROTOCOL_AUTO) {
        LOG_ERROR("Invalid param, protocol(%u) >= CALL_E_PROTOCOL_AUTO(%d)", protocol, CALL_E_PROTOCOL_AUTO);
        return CALL_E_ERR_PARAM_ERROR;
    }
    return zan_call_deregister_advance(0, protocol);
}

uint32_t zan_call_start_refreshregister(const char* number) {
    if (!number || !*number) return CALL_E_ERR_PARAM_ERROR;
    if (const uint32_t result = compare_first_account(number)) return result;
    return zan_call_start_refreshregister_for_account(0);
}

uint32_t zan_call_stop_refreshregister(const char* number) {
    if (!number || !*number) return CALL_E_ERR_PARAM_ERROR;
    if (const uint32_t result = compare_first_account(number)) return result;
    return zan_call_stop_refreshregister_for_account(0);
}

uint32_t zan_call_start_refreshregister_for_account(uint32_t accountid) {
    return ask(CALL_E_MSG_START_REFRESHREGISTER_SIPACCOUNT, {accountid, 1});
}

uint32_t zan_call_stop_refreshregister_for_account(uint32_t accountid) {
    return ask(CALL_E_MSG_STOP_REFRESHREGISTER_SIPACCOUNT, {accountid, 1});
}

constexpr uint32_t field_length = sizeof(CALL_S_CFG_ACCOUNT_AUTH::number);

static bool fits(const char* text) { return text && strnlen(text, field_length) < field_length; }

uint32_t zan_call_authorize_account(const char* number, const char* name, const char* password) {
    if (!is_text(number) || !fits(name) || !fits(password)) {
        LOG_ERROR("Invalid param, number, name or password");
        return CALL_E_ERR_PARAM_ERROR;
    }
    return ask(CALL_E_MSG_AUTHORITH_SIPACCOUNT, {field_length}, Login(number, name, password).record());
}

uint32_t zan_call_authorize_ad_account(const char* account, const char* password) {
    if (!is_text(account) || !fits(password)) {
        LOG_ERROR("Invalid param");
        return CALL_E_ERR_PARAM_ERROR;
    }
    // The password follows the account at once: this login has no name.
    struct {
        char account[field_length], password[field_length], reserved[field_length];
    } login{};
    copy_text(login.account, account);
    copy_text(login.password, password);
    const uint32_t result = ask(CALL_E_MSG_AD_AUTHORIZE_ACCOUNT, {field_length}, login);
    explicit_bzero(&login, sizeof login);
    return result;
}

uint32_t zan_call_cancel_login() { return ask(CALL_E_MSG_CANCELLOGIN); }
uint32_t zan_call_keplo_refresh_token() { return post(CALL_E_MSG_REFRESH_TOKEN); }
uint32_t zan_call_start_H323_stack() { return post(CALL_E_MSG_START_H323_STACK); }
