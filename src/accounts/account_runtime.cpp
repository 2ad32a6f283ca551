#include "accounts/account_runtime.h"
#include "common/during_run.h"

#include <array>

#include "accounts/accounts.h"
#include "adapters/protocol/protocol_adapter.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"

namespace zan {

static DuringRun<std::array<std::array<AccountRuntime, account_count>, 2>> runtimes;

AccountRuntime& account_runtime(uint32_t account, uint32_t protocol) { return (*runtimes)[protocol][account]; }

uint32_t check_account(uint32_t account, uint32_t protocol) {
    if (protocol == protocol_sip) return CallConfigGetSipAccount(account) ? 0 : CALL_E_ERR_SIPID_NOEXIST;
    if (protocol == protocol_h323) return CallConfigGetH323Account(account) ? 0 : CALL_E_ERR_H323ID_NOEXIST;
    return CALL_E_ERR_PARAM_ERROR;
}

uint32_t registration_state_of(uint32_t line_state) {
    switch (line_state) {
        case line_unregistered:
        case line_failed:
            return unregistered;
        case line_registering:
            return registering;
        case line_registered:
            return registered;
        case line_deregistering:
            return deregistering;
        default:
            return unknown_registration;
    }
}

uint32_t CallAccountGetServiceRightFlag(uint32_t account) {
    return account_runtime(account, protocol_sip).bServiceRight;
}

}  // namespace zan
