// The server sends an account away, or wants it to log in anew.

#include <algorithm>

#include "accounts/account_runtime.h"
#include "accounts/registration.h"
#include "common/account_of_call.h"
#include "common/calls_of_account.h"
#include "config/config_readers.h"
#include "events/accounts.h"
#include "zan_call/errors.h"

namespace zan {

static void force_out(uint32_t account) {
    account_runtime(account, protocol_sip).bForcedOut = true;
    call_thread::post([account] { CallAccountDelayDeregister(account, protocol_sip, 1); });
}

// Somebody logged in to the account elsewhere.
uint32_t CallAccountLogOutNotify(uint32_t account) {
    uint32_t state = unregistered;
    if (const uint32_t result = CallAccountGetRegisterState(account, protocol_sip, &state); result != 0) return result;
    // A server also tells of the logout that this side asked for.
    if (state != registered) return 0;
    uint32_t result = 0;
    if (account == 0 && CallConfigGetEnableLogout())
        result = tell(events::logout);  // the client logs out by itself
    else
        force_out(account);
    CALL_S_FORCE_UNREG_INFO info{};
    info.bIsKickOff = 1;
    tell(events::forced_logout, account, info);
    return result;
}

uint32_t CallInfoForceUnregNotify(uint32_t account, const PA_S_FORCE_UNREG_INFO* from) {
    if (const uint32_t result = check_account(account, protocol_sip); result != 0) return result;
    if (!from) return CALL_E_ERR_PARAM_ERROR;
    end_calls_of(account, protocol_sip);
    if (account != 0) force_out(account);
    constexpr uint8_t ipv6 = 1;
    CALL_S_FORCE_UNREG_INFO info{};
    info.bIsKickOff = from->bKickedOff;
    info.ucIpType = from->ucIpType != ipv6;
    std::ranges::copy(from->aucAddress, info.aucAddress);
    return tell(events::forced_logout, account, info) ? CALL_E_ERR_FORCE_UNREG : 0;
}

uint32_t CallAccountOnReLoginMessage(uint32_t account) {
    if (account >= account_count) return CALL_E_ERR_PARAM_ERROR;
    if (CallBasicIsAllCallFree()) return tell(events::relogin_request);
    CallServiceRequestReloginAfterCalls();
    return 0;
}

}  // namespace zan
