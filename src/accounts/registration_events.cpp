// The client hears of every change of an account's registration.

#include "accounts/line_record.h"
#include "accounts/registration.h"
#include "adapters/protocol/protocol_adapter.h"
#include "common/log.h"
#include "common/text.h"
#include "events/accounts.h"
#include "zan_call/accounts.h"
#include "zan_call/errors.h"

namespace zan {

// Builds the account records that clients get, pushed as events when a registration changes or
// copied out in bulk on request. A change enters through notify_register_state, a refused login
// through tell_refused_login. Both drop accounts that check_account rejects, then let
// tell_registration_state fill the record and choose the event by protocol, and tell_clients log
// and send it. No state is kept here: queries ask the signalling for it.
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
    // The remainder keeps the index within the five names: a state of 7 would print as
    // DEREGISTERING, while the number beside it stays true.
    LOG_INFO("%sAccountID=%u,enRegState=%u<%s>,ulReasonCode=%u", kind, info.ulSipAccountID, info.enRegState,
             states[info.enRegState % 5], info.ulReasonCode);
    tell_everybody(event, info);
}

static void tell_registration_state(Protocol protocol, uint32_t account, const LineLogin& login,
                                    RegistrationState state, uint32_t reason, uint32_t detail) {
    CALL_S_SIPACCOUNT_INFO info = account_info(account, login.auth, state, reason, detail);
    // H.323 clients get ucSrvIndex as 0, because only the SIP side is asked for a server.
    if (protocol == Protocol::h323) return tell_clients(events::h323_account_info, "H323 ", info);
    // A failed query is only logged, so the event goes out all the same.
    uint32_t server = 0;
    logged(sip::get_registration_state(account, nullptr, &server));
    info.ucSrvIndex = static_cast<uint8_t>(server);
    tell_clients(events::sip_account_info, "Sip", info);
}

// Reports the wanted login even if another one has been handed over before, since it is the wanted
// one that was refused.
void tell_refused_login(Protocol protocol, uint32_t account, uint32_t reason) {
    if (!check_account(account, protocol))
        tell_registration_state(protocol, account, wanted_login(account, protocol), unregistered, reason, 0);
}

void notify_register_state(Protocol protocol, uint32_t account, RegistrationState state, uint32_t reason,
                           uint32_t detail) {
    if (check_account(account, protocol)) return;
    // An event names the user the stack was last given. If the number changes from 1001 to 1002
    // during a registration, the logout is still told for 1001, until take_settings_over replaces
    // the record.
    const std::optional<LineLogin>& told = line_record(account, protocol).told;
    tell_registration_state(protocol, account, told ? *told : wanted_login(account, protocol), state, reason, detail);
}

Result get_registration_state(uint32_t account, Protocol protocol, RegistrationState* state) {
    if (!state) return CALL_E_ERR_PARAM_ERROR;
    if (const uint32_t result = check_account(account, protocol); result != 0) return result;
    return signalling::get_registration_state(account, protocol, state, nullptr);
}

// A failed query counts as not registered, and so does a registration still under way.
bool is_registered(uint32_t account) {
    RegistrationState state = unregistered;
    return get_registration_state(account, Protocol::sip, &state) == 0 && state == registered;
}

Result get_all_account_infos(CALL_S_SIPACCOUNT_INFO* accounts, uint32_t* count) {
    if (!accounts || !count) return CALL_E_ERR_PARAM_ERROR;
    // On entry the count is the room in the caller's array, on success the number of records
    // written. With too little room nothing is written.
    if (*count < account_count) {
        LOG_ERROR("Param pulAccountNum too small:%u, need at least: %u!", *count, account_count);
        return CALL_E_ERR_SYSTEM_ERROR;
    }
    for (uint32_t account = 0; account < account_count; ++account) {
        // A rejected account ends the whole query: the records before it are filled by then, but
        // the count keeps the caller's value.
        if (const Result result = check_account(account, Protocol::sip)) return result;
        RegistrationState state = unregistered;
        // If the state can't be read, the account is still listed, as unregistered.
        logged(get_registration_state(account, Protocol::sip, &state));
        accounts[account] = account_info(account, current_login(account, Protocol::sip).auth, state, 0, 0);
    }
    *count = account_count;
    return 0;
}

}  // namespace zan
