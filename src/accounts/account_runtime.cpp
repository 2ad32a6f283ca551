#include "accounts/account_runtime.h"

#include "accounts/accounts.h"
#include "adapters/protocol/protocol_adapter.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"

namespace zan {

static AccountRuntime runtimes[2][account_count];

AccountRuntime& account_runtime(uint32_t account, uint32_t protocol) { return runtimes[protocol][account]; }

void forget_account_runtimes() {
    for (auto& accounts : runtimes)
        for (AccountRuntime& account : accounts) {
            call_thread::stop(account.ulUnRegTimer);
            call_thread::stop(account.ulReRegTimer);
            call_thread::stop(account.directory_timer);
            account = {};
        }
}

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

}  // namespace zan
