// Registering accounts, and logging in to the portal that knows their settings.

#include "accounts/login_state.h"
#include "accounts/registration.h"
#include "api/argument_checks.h"
#include "common/log.h"
#include "common/protocol.h"
#include "common/text.h"
#include "events/service.h"
#include "platform/sip/sip_api.h"
#include "portal/portal.h"
#include "service/client_work.h"
#include "service/h323_start.h"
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

Result log_in(uint32_t account, Protocol protocol) {
    if (protocol == Protocol::sip) sip::clear_dns_cache();
    const uint32_t result = log_account_in(account, protocol);
    if (result != 0) {
        LOG_ERROR("account[%u] register failed: %#x, protocol:%u", account, result, as_number(protocol));
        tell_refused_login(protocol, account, result);
    }
    return result;
}

Result log_out(uint32_t account, Protocol protocol) {
    const uint32_t result = log_account_out(account, protocol);
    if (protocol == Protocol::sip && account == 0) set_login_state(LoginState::logged_out);
    return result;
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
    return run<log_in>(0, Protocol{mode->protocol});
}

uint32_t zan_call_register_for_account(uint32_t accountid) { return run<log_in>(accountid, Protocol::sip); }

uint32_t zan_call_deregister(const char* number) {
    if (!check_zan_call_deregister(number)) return CALL_E_ERR_PARAM_ERROR;
    if (const uint32_t result = compare_first_account(number)) return result;
    return reported(zan_call_deregister_for_account(0));
}

uint32_t zan_call_deregister_for_account(uint32_t accountid) {
    return zan_call_deregister_advance(accountid, CALL_E_PROTOCOL_SIP);
}

uint32_t zan_call_deregister_advance(uint32_t accountid, uint32_t protocol) {
    return run<log_out>(accountid, Protocol{protocol});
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
    return run<start_refreshing_registration>(accountid);
}

uint32_t zan_call_stop_refreshregister_for_account(uint32_t accountid) {
    return run<stop_refreshing_registration>(accountid);
}

// ---- The portal

static bool fits(const char* text) {
    constexpr size_t longest = sizeof(CALL_S_CFG_ACCOUNT_AUTH::number) - 1;
    return text && strnlen(text, longest + 1) <= longest;
}

static uint32_t ask_portal(const char* number, const char* name, const char* password) {
    set_login_state(LoginState::logged_out);
    return portal::log_in(0, number, name, password);
}

static uint32_t ask_directory(const char* account, const char* password) {
    set_login_state(LoginState::logged_out);
    return portal::ask_for_directory_account(account, password);
}

static uint32_t cancel_login() {
    portal::cancel();
    set_login_state(LoginState::logged_out);
    return deregister_after_cancelled_login();
}

uint32_t zan_call_authorize_account(const char* number, const char* name, const char* password) {
    if (!is_text(number) || !fits(name) || !fits(password)) {
        LOG_ERROR("Invalid param, number, name or password");
        return CALL_E_ERR_PARAM_ERROR;
    }
    return run<ask_portal>(number, name, password);
}

uint32_t zan_call_authorize_ad_account(const char* account, const char* password) {
    if (!is_text(account) || !fits(password)) {
        LOG_ERROR("Invalid param");
        return CALL_E_ERR_PARAM_ERROR;
    }
    return run<ask_directory>(account, password);
}

static void start_h323() { tell(events::start_h323_stack_result, start_h323_stack()); }

uint32_t zan_call_cancel_login() { return run<cancel_login>(); }
uint32_t zan_call_keplo_refresh_token() { return not_built(); }
uint32_t zan_call_start_H323_stack() { return run_later<start_h323>(); }
