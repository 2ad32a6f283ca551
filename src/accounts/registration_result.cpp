// A server has answered a registration: the client hears of it, and the account asks for what it may know.

#include <chrono>
#include <utility>

#include "absent/linkage.h"
#include "accounts/account_runtime.h"
#include "accounts/account_settings.h"
#include "accounts/registration.h"
#include "accounts/subscriptions.h"
#include "adapters/protocol/protocol_adapter.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "events/accounts.h"
#include "service_rights/service_rights.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

using namespace std::chrono_literals;
constexpr auto h323_retry = 300s;

void report_logon_to_phone(uint32_t account) {
    constexpr uint32_t desk_phone = 0;
    if (CallConfigGetProductType(account) == desk_phone) CallLinkageReportLogon(account);
}

void process_login_success(uint32_t account) {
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

bool is_registered(uint32_t account) {
    uint32_t state = unregistered;
    return CallAccountGetRegisterState(account, protocol_sip, &state) == 0 && state == registered;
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
    // A client that has heard of the registration counts on it: what it asks for next finds the user logged in.
    ServiceRightOnRegisterResult(account, reason);
    // The stack is still busy with the answer.
    if (reason == 0)
        call_thread::post([account] {
            if (is_registered(account)) process_login_success(account);  // unless the user has logged out meanwhile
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
    // Who works without the server hasn't registered.
    if (is_registered(0)) process_login_success(0);
}

void stay_logged_out(uint32_t account) { account_runtime(account, protocol_sip).bUserLogin = false; }

}  // namespace zan
