// An account logs in at its server, and the client learns how that went.

#include <algorithm>
#include <array>
#include <utility>

#include "absent/linkage.h"
#include "accounts/account_events.h"
#include "accounts/account_runtime.h"
#include "accounts/accounts.h"
#include "adapters/protocol/local_network.h"
#include "adapters/protocol/protocol_adapter.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/accounts.h"
#include "service_rights/service_rights.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

using namespace std::chrono_literals;

constexpr auto h323_retry = 300s;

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
    if (const uint32_t result = PA_RegCfgUpdate(account); result != 0)
        LOG_WARNING("PA_RegCfgUpdate[%u] fail: %#x", account, result);
    uint32_t state = unregistered;
    const uint32_t result = CallAccountGetRegisterState(account, protocol_sip, &state);
    busy = state == registering;
    return result;
}

void notify_registering(uint32_t account, uint32_t protocol) {
    // A line that only refreshes its registration is registered all the time.
    uint8_t refreshes = 0;
    if (protocol == protocol_sip && PA_GetRegRefreshFlag(account, &refreshes) == 0 && refreshes) return;
    notify_register_state(protocol, account, registering, 0);
}

// ---- After a successful registration

void report_logon_to_phone(uint32_t account) {
    constexpr uint32_t desk_phone = 0;
    if (CallConfigGetProductType(account) == desk_phone) CallLinkageReportLogon(account);
}

void process_login_success(uint32_t account) {
    ServiceRightOnRegisterResult(account, 0);
    call_thread::post([account] { report_logon_to_phone(account); });

    const SipAccountSettings* own = CallConfigGetSipAccount(account);
    const SipAccountSettings* main = CallConfigGetSipAccount(0);
    if (!own || !main) return;
    if (CallConfigGetPresenceSubEnable(account) == 1)
        CallAccountSubscribe(account, PA_E_EVENT_TYPE_ONLINE, by_subscribe);
    if (main->sip.subscribe_auth_type) CallAccountSubscribe(account, PA_E_EVENT_TYPE_AUTHTYPE, by_subscribe);
    if (CallConfigCheckVoiceMailSubOn(account) == 1 || CallConfigGetMobileVvmRight(account))
        CallAccontInternalSub(account, PA_E_EVENT_TYPE_MESSAGE_SUMMARY, by_subscribe);
    if (own->sip.subscribe_service_right == 1)
        CallAccontInternalSub(account, PA_E_EVENT_TYPE_SERVICERIGHT, by_subscribe);
    if (own->sip.subscribe_ua_profile == 1) CallAccontInternalSub(account, PA_E_EVENT_TYPE_UAPROFILE, by_subscribe);
    if (own->sip.subscribe_reg == 1) CallAccontInternalSub(account, PA_E_EVENT_TYPE_REG, by_subscribe);

    for (uint32_t other = 0; other < account_count; ++other) {
        bool& waits = account_runtime(other, protocol_sip).bDeregAfterLogin;
        if (std::exchange(waits, false)) CallAccountDelayDeregister(other, protocol_sip, 1);
    }
}

// Some of the gatekeeper's refusals pass by themselves.
void retry_h323(uint32_t account, uint32_t reason) {
    AccountRuntime& runtime = account_runtime(account, protocol_h323);
    if (!runtime.bUserLogin) return;
    if (reason == 404 || reason == 833) {
        call_thread::stop(runtime.ulReRegTimer);
        runtime.ulReRegTimer = call_thread::after(h323_retry, [account] {
            account_runtime(account, protocol_h323).ulReRegTimer = 0;
            CallAccountRegister(account, 0, 0, protocol_h323);
        });
    } else if (reason == 806 || reason == 807) {
        CallAccountRegister(account, 0, 0, protocol_h323);
    }
}

}  // namespace

// ---- The user wants to be reached

uint32_t CallAccountHandleRegisterAccount(uint32_t account, uint32_t protocol) {
    if (protocol > protocol_h323 || account >= account_count) return CALL_E_ERR_PARAM_ERROR;
    AccountRuntime& runtime = account_runtime(account, protocol);
    runtime.bUserLogin = true;
    if (runtime.bisdelayunreg) {
        LOG_INFO("account[%u] is deregistering, protocol:%u: it registers afterwards", account, protocol);
        return 0;
    }
    if (protocol == protocol_sip) {
        PA_DelSubList(account);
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

// ---- The server answers

uint32_t CallAccountOnRegisterResult(uint32_t account, uint32_t protocol, uint32_t reason, uint32_t detail,
                                     const char*) {
    if (const uint32_t result = check_account(account, protocol); result != 0) return result;
    if (reason == 0)
        CallAccountHookCfgChange(account, protocol);
    else
        LOG_ERROR("account[%u], protocol:%u: register fail, reason %u", account, protocol, reason);

    const uint32_t result =
        notify_register_state(protocol, account, reason == 0 ? registered : unregistered, reason, detail);
    if (protocol == protocol_h323) {
        retry_h323(account, reason);
        return result;
    }
    // The stack is still busy with the answer.
    call_thread::post([account, reason] {
        uint32_t state = unregistered;
        if (reason != 0)
            ServiceRightOnRegisterResult(account, reason);
        else if (CallAccountGetRegisterState(account, protocol_sip, &state) == 0 && state == registered)
            process_login_success(account);  // unless the user has logged out meanwhile
    });
    return result;
}

uint32_t CallAccountOnRegConevne(uint32_t account, const uint32_t* flag) {
    if (!flag) return CALL_E_ERR_PARAM_ERROR;
    return tell(events::convene_unsupported, account, *flag);
}

// ---- The portal answers

void rights_are_loaded() {
    for (uint32_t account = 0; account < account_count; ++account) {
        CallAccountHookCfgChange(account, protocol_sip);
        account_runtime(account, protocol_sip).bUserLogin = true;
    }
    tell(events::rights_loaded);
    uint32_t state = unregistered;
    // Who works without the server hasn't registered.
    if (CallAccountGetRegisterState(0, protocol_sip, &state) == 0 && state == registered) process_login_success(0);
}

void stay_logged_out(uint32_t account) { account_runtime(account, protocol_sip).bUserLogin = false; }

// ---- What a registration needs

bool is_account_enabled(uint32_t account, uint32_t protocol) {
    if (protocol == protocol_sip) {
        const SipAccountSettings* own = CallConfigGetSipAccount(account);
        return own && own->account.enabled;
    }
    const H323AccountSettings* own = CallConfigGetH323Account(account);
    return own && own->account.enabled;
}

bool has_number(uint32_t account, uint32_t protocol) {
    if (protocol == protocol_h323) return CallConfigGetH323Account(account);
    const SipAccountSettings* own = CallConfigGetSipAccount(account);
    return own && own->account.auth.number[0];
}

uint32_t CallAccountCheckServerInfo(uint32_t account, uint32_t protocol) {
    if (const uint32_t result = check_account(account, protocol); result != 0) return result;
    bool known = false;
    if (protocol == protocol_sip) {
        const SipAccountSettings* own = CallConfigGetSipAccount(account);
        known = std::ranges::any_of(std::array{&own->registrar, &own->registrar_backup1, &own->registrar_backup2,
                                               &own->registrar_backup3, &own->registrar_local},
                                    [](const CALL_S_CFG_SERVER* server) { return server->address[0] != 0; });
    } else {
        constexpr uint32_t finds_its_gatekeeper = 0;
        const H323AccountSettings* own = CallConfigGetH323Account(account);
        known = own->register_type == finds_its_gatekeeper || own->gatekeeper.address[0];
    }
    return known ? 0 : CALL_E_ERR_SIP_SERVER_ERROR;
}

// ---- Refreshing

template <typename Change>
static uint32_t change_refresh(uint32_t account, bool stop, Change change) {
    uint32_t state = unregistered;
    if (const uint32_t result = CallAccountGetRegisterState(account, protocol_sip, &state); result != 0) return result;
    if (state != registered) return CALL_E_ERR_UNREGISTERED;
    bool& stopped = account_runtime(account, protocol_sip).bStopRefreshReg;
    if (stopped == stop) return 0;
    if (change(account) != 0) return CALL_E_ERR_DEREGISTER_FAILED;
    stopped = stop;
    return 0;
}

uint32_t CallAccountStopRefreshRegister(uint32_t account) {
    return change_refresh(account, true, PA_StopRefreshRegister);
}

uint32_t CallAccountStartRefreshRegister(uint32_t account) {
    return change_refresh(account, false, PA_StartRefreshRegister);
}

// ---- The main account's servers, one by one

uint32_t CALLAccountGetSipServerLinkState(uint32_t server_index) {
    if (server_index >= sip_server_count) {
        LOG_ERROR("Invalid param, CheckingServerIndex(%u) >= PA_D_SERVER_CNT(%u)", server_index, sip_server_count);
        return CALL_E_ERR_PARAM_ERROR;
    }
    if (!CallMainGetNetConnectedFlag()) return CALL_E_ERR_NETWORK_ACCESS_ERROR;
    SIP_S_ACCOUNT servers;
    if (const uint32_t result = CallAccountGetAccount(0, &servers); result != 0) return result;
    if (!servers.astServer[server_index].acAddr[0]) return CALL_E_ERR_SIP_SERVER_ERROR;
    return PA_SendRegisterForSipServerLinkState(server_index) != 0;
}

}  // namespace zan
