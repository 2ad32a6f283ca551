/*
 * Keeps a runtime record for each account and protocol, and answers from the configuration whether
 * an account exists, is enabled, has a number and has a server. check_server starts with
 * check_account and builds on its result. account_runtime checks nothing, so its callers must
 * bring a valid account and protocol.
 */
#include "accounts/account_runtime.h"

#include <algorithm>
#include <array>

#include "accounts/account_settings.h"
#include "adapters/protocol/protocol_adapter.h"
#include "common/account_of_call.h"
#include "common/during_run.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"

namespace zan {

static DuringRun<std::array<std::array<AccountRuntime, account_count>, 2>> runtimes;

// The protocol is the outer index and has to be 0 or 1.
AccountRuntime& account_runtime(uint32_t account, uint32_t protocol) { return (*runtimes)[protocol][account]; }

Result check_account(uint32_t account, uint32_t protocol) {
    if (protocol == protocol_sip) return config::sip_account(account) ? 0 : CALL_E_ERR_SIPID_NOEXIST;
    if (protocol == protocol_h323) return config::h323_account(account) ? 0 : CALL_E_ERR_H323ID_NOEXIST;
    return CALL_E_ERR_PARAM_ERROR;
}

// A failed line counts as unregistered.
uint32_t registration_state_of(uint32_t line_state) {
    switch (line_state) {
        case signalling::line_unregistered:
        case signalling::line_failed:
            return unregistered;
        case signalling::line_registering:
            return registering;
        case signalling::line_registered:
            return registered;
        case signalling::line_deregistering:
            return deregistering;
        default:
            return unknown_registration;
    }
}

// Whatever isn't SIP is looked up as H.323.
bool is_account_enabled(uint32_t account, uint32_t protocol) {
    if (protocol == protocol_sip) {
        const SipAccountSettings* own = config::sip_account(account);
        return own && own->account.enabled;
    }
    const H323AccountSettings* own = config::h323_account(account);
    return own && own->account.enabled;
}

bool has_number(uint32_t account, uint32_t protocol) {
    // An H.323 account needs only to exist; a SIP account must have a number filled in.
    if (protocol == protocol_h323) return config::h323_account(account);
    const SipAccountSettings* own = config::sip_account(account);
    return own && own->account.auth.number[0];
}

Result check_server(uint32_t account, uint32_t protocol) {
    // Past this line the account exists and the protocol is one of the two, so the settings below
    // are used without a null test.
    if (const uint32_t result = check_account(account, protocol); result != 0) return result;
    bool known = false;
    if (protocol == protocol_sip) {
        const SipAccountSettings* own = config::sip_account(account);
        // Any of the five will do: an account with nothing but registrar_local passes.
        known = std::ranges::any_of(std::array{&own->registrar, &own->registrar_backup1, &own->registrar_backup2,
                                               &own->registrar_backup3, &own->registrar_local},
                                    [](const CALL_S_CFG_SERVER* server) { return server->address[0] != 0; });
    } else {
        constexpr uint32_t finds_its_gatekeeper = 0;
        const H323AccountSettings* own = config::h323_account(account);
        // An account that finds its gatekeeper by itself needs no address.
        known = own->register_type == finds_its_gatekeeper || own->gatekeeper.address[0];
    }
    return known ? 0 : CALL_E_ERR_SIP_SERVER_ERROR;
}

}  // namespace zan
