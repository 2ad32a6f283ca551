// An account logs in at its server, and the client learns how that went.

#include <algorithm>
#include <array>
#include <utility>

#include "accounts/account_runtime.h"
#include "accounts/account_settings.h"
#include "accounts/registration.h"
#include "adapters/protocol/local_network.h"
#include "adapters/protocol/protocol_adapter.h"
#include "common/account_of_call.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/accounts.h"
#include "service_rights/service_rights.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// What the H.323 stack wants to know: 0 finds its gatekeeper, 1 is told it.
uint32_t register_type(uint32_t account, uint32_t protocol) {
    if (protocol == protocol_sip) return 1;
    const H323AccountSettings* own = CallConfigGetH323Account(account);
    return own ? std::min(own->register_type, 2u) : 2;
}

// The line takes the changed settings over; `busy`: it is registering already.
uint32_t hand_settings_to_sip(uint32_t account, uint32_t reconfigure, bool& busy) {
    if (CallConfigIsMutiUsed() && CallConfigReLoadEnvCfg(account) != 0) return CALL_E_ERR_SET_SIP_INFO_FAILED;
    if (CallAccountSetAllSipInfo(account, !reconfigure) != 0) return CALL_E_ERR_SET_SIP_INFO_FAILED;
    if (!reconfigure) return 0;
    if (const uint32_t result = SIP_RegCfgUpdate(account); result != 0)
        LOG_WARNING("PA_RegCfgUpdate[%u] fail: %#x", account, result);
    uint32_t state = unregistered;
    const uint32_t result = CallAccountGetRegisterState(account, protocol_sip, &state);
    busy = state == registering;
    return result;
}

void notify_registering(uint32_t account, uint32_t protocol) {
    // A line that only refreshes its registration is registered all the time.
    uint8_t refreshes = 0;
    if (protocol == protocol_sip && SIP_GetRegRefreshFlag(account, &refreshes) == 0 && refreshes) return;
    notify_register_state(protocol, account, registering, 0);
}

}  // namespace

uint32_t CallAccountHandleRegisterAccount(uint32_t account, uint32_t protocol) {
    if (protocol > protocol_h323 || account >= account_count) return CALL_E_ERR_PARAM_ERROR;
    AccountRuntime& runtime = account_runtime(account, protocol);
    runtime.bUserLogin = true;
    if (runtime.bisdelayunreg) {
        LOG_INFO("account[%u] is deregistering, protocol:%u: it registers afterwards", account, protocol);
        return 0;
    }
    if (protocol == protocol_sip) {
        SIP_DelSubList(account);
        return CallAccountRegister(account, 0, 1, protocol);
    }

    constexpr uint32_t resolving_the_gatekeeper = 0;
    uint32_t state = line_unknown, sub_state = 4;
    PA_GetLineRegState(account, protocol, &state, &sub_state);
    if (state == line_registering && sub_state == resolving_the_gatekeeper && deregister(account, protocol, 1) == 0) {
        runtime.bisdelayunreg = runtime.register_afterwards = true;
        return 0;
    }
    if (state == line_registered) notify_register_state(protocol, account, registered, 0);
    return CallAccountRegister(account, 0, 1, protocol);
}

uint32_t CallAccountRegister(uint32_t account, uint32_t address_changed, uint32_t reconfigure, uint32_t protocol) {
    LOG_INFO("register account[%u], protocol:%u, address changed:%u, reconfigure:%u", account, protocol,
             address_changed, reconfigure);
    if (!is_account_enabled(account, protocol)) {
        LOG_ERROR("AccountID %u does not enable!", account);
        return 1;
    }
    uint32_t state = unregistered;
    if (const uint32_t result = CallAccountGetRegisterState(account, protocol, &state); result != 0) return result;
    if (!CallMainGetNetConnectedFlag()) return CALL_E_ERR_NETWORK_ACCESS_ERROR;
    if (const uint32_t result = CallAccountCheckServerInfo(account, protocol); result != 0) return result;
    if (protocol == protocol_sip && !has_number(account, protocol)) return CALL_E_ERR_ACCOUNT_INFO_ERROR;

    if (protocol == protocol_sip) {
        bool busy = false;
        if (const uint32_t result = hand_settings_to_sip(account, reconfigure, busy); result != 0 || busy)
            return result;
    } else {
        if (state == registering || state == registered) return 0;
        if (CallAccountSetAllH323Info(account) != 0) return CALL_E_ERR_SET_H323_INFO_ERROR;
    }
    if (PA_Register(account, protocol, register_type(account, protocol)) != 0) return CALL_E_ERR_REGISTER_FAILED;
    notify_registering(account, protocol);
    CallAccountHookCfgChange(account, protocol);
    return 0;
}

}  // namespace zan
