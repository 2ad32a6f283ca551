// The client hears of every change of an account's registration.

#include "accounts/account_runtime.h"
#include "accounts/registration.h"
#include "adapters/protocol/protocol_adapter.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/accounts.h"
#include "zan_call/accounts.h"
#include "zan_call/errors.h"

namespace zan {

static CALL_S_SIPACCOUNT_INFO account_info(uint32_t account, const CALL_S_CFG_ACCOUNT_AUTH& auth,
                                           RegistrationState state, uint32_t reason, uint32_t detail) {
    CALL_S_SIPACCOUNT_INFO info{};
    info.ulSipAccountID = account;
    info.enRegState = as_number(state);
    info.ulReasonCode = reason;
    info.ulNonStdReason = detail;
    copy_text(info.acUserNum, text_of(auth.username));
    copy_text(info.acTelNum, text_of(auth.number));
    return info;
}

static void tell_clients(Event<CALL_S_SIPACCOUNT_INFO> event, const char* kind, const CALL_S_SIPACCOUNT_INFO& info) {
    constexpr const char* states[] = {"UNREGISTER", "REGISTERING", "DEREGISTERING", "REGISTERED", "BUTT"};
    LOG_INFO("%sAccountID=%u,enRegState=%u<%s>,ulReasonCode=%u", kind, info.ulSipAccountID, info.enRegState,
             states[info.enRegState % 5], info.ulReasonCode);
    tell_everybody(event, info);
}

void tell_sip_registration_state(uint32_t account, RegistrationState state, uint32_t reason) {
    const SipAccountSettings* own = config::sip_account(account);
    if (!own) return;
    CALL_S_SIPACCOUNT_INFO info = account_info(account, own->account.auth, state, reason, 0);
    uint32_t server = 0;
    logged(sip::get_registration_state(account, nullptr, &server));
    info.ucSrvIndex = static_cast<uint8_t>(server);
    tell_clients(events::sip_account_info, "Sip", info);
}

void tell_h323_registration_state(uint32_t account, RegistrationState state, uint32_t reason, uint32_t detail) {
    const H323AccountSettings* own = config::h323_account(account);
    if (!own) return;
    tell_clients(events::h323_account_info, "H323 ", account_info(account, own->account.auth, state, reason, detail));
}

void notify_register_state(Protocol protocol, uint32_t account, RegistrationState state, uint32_t reason,
                           uint32_t detail) {
    if (protocol == Protocol::sip)
        tell_sip_registration_state(account, state, reason);
    else
        tell_h323_registration_state(account, state, reason, detail);
}

Result get_registration_state(uint32_t account, Protocol protocol, RegistrationState* state) {
    if (!state) return CALL_E_ERR_PARAM_ERROR;
    if (const uint32_t result = check_account(account, protocol); result != 0) return result;
    return signalling::get_registration_state(account, protocol, state, nullptr);
}

bool is_registered(uint32_t account) {
    RegistrationState state = unregistered;
    return get_registration_state(account, Protocol::sip, &state) == 0 && state == registered;
}

Result get_all_account_infos(CALL_S_SIPACCOUNT_INFO* accounts, uint32_t* count) {
    if (!accounts || !count) return CALL_E_ERR_PARAM_ERROR;
    if (*count < account_count) {
        LOG_ERROR("Param pulAccountNum too small:%u, need at least: %u!", *count, account_count);
        return CALL_E_ERR_SYSTEM_ERROR;
    }
    for (uint32_t account = 0; account < account_count; ++account) {
        const SipAccountSettings* own = config::sip_account(account);
        if (!own) return CALL_E_ERR_SIPID_NOEXIST;
        RegistrationState state = unregistered;
        logged(get_registration_state(account, Protocol::sip, &state));
        accounts[account] = account_info(account, own->account.auth, state, 0, 0);
    }
    *count = account_count;
    return 0;
}

}  // namespace zan
