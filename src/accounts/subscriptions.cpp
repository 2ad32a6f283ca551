// A registered account subscribes to what its servers can tell it.

#include "accounts/subscriptions.h"
#include "accounts/account_runtime.h"
#include "accounts/shared_lines.h"
#include "adapters/protocol/protocol_adapter.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"

namespace zan {

uint32_t CallAccountSubscribe(uint32_t account, uint32_t event, uint32_t method) {
    if (event > PA_E_EVENT_TYPE_BUTT) return CALL_E_ERR_PARAM_ERROR;
    if (const uint32_t result = check_account(account, protocol_sip); result != 0) return result;
    if (method == by_subscribe) {
        uint32_t state = line_unregistered;
        if (const uint32_t result = SIP_GetSubState(account, event, &state); result != 0) return result;
        if (state == line_registering) return CALL_E_ERR_SUBSCRIBING;
    }
    const auto ask = method == by_info ? SIP_SendINFOEvent : SIP_Subscribe;
    return ask(account, event, nullptr) ? CALL_E_ERR_SUBSCRIBE_FAILED : 0;
}

uint32_t CallAccountUnSubscribe(uint32_t account, uint32_t event, uint32_t force) {
    if (event > PA_E_EVENT_TYPE_BUTT) return CALL_E_ERR_PARAM_ERROR;
    if (const uint32_t result = check_account(account, protocol_sip); result != 0) return result;
    uint32_t state = line_unregistered;
    if (const uint32_t result = SIP_GetSubState(account, event, &state); result != 0) return result;
    if (state == line_unregistered || state == line_failed) return 0;
    if (!force && state == line_deregistering) return 0;
    return SIP_UnSubscribe(account, event, force, nullptr) ? CALL_E_ERR_DEREGISTER_FAILED : 0;
}

uint32_t CallAccountGetSubState(uint32_t account, uint32_t event, uint32_t* state) {
    if (!state) return CALL_E_ERR_PARAM_ERROR;
    if (const uint32_t result = check_account(account, protocol_sip); result != 0) return result;
    uint32_t line_state = line_unregistered;
    if (const uint32_t result = SIP_GetSubState(account, event, &line_state); result != 0) return result;
    *state = registration_state_of(line_state);
    return 0;
}

uint32_t CallAccontInternalSub(uint32_t account, uint32_t event, uint32_t method) {
    call_thread::post([=] {
        if (const uint32_t result = CallAccountSubscribe(account, event, method); result != 0)
            LOG_WARNING("account[%u] subscribe event %u fail: %#x", account, event, result);
    });
    return 0;
}

void CallAccountRefreshSubAsyn(uint32_t account) {
    call_thread::post([account] {
        if (check_account(account, protocol_sip) == 0) SIP_ReSubscribe(account);
    });
}

void CallAccountSubDR(uint32_t account) {
    const SipAccountSettings* own = CallConfigGetSipAccount(account);
    if (!own) return;
    SIP_FreeAllSubManager(account);
    if (has_secretary_right(account)) CallAccountSCAStateSub(account);
    if (CallConfigCheckVoiceMailSubOn(account) == 1)
        CallAccontInternalSub(account, PA_E_EVENT_TYPE_MESSAGE_SUMMARY, by_subscribe);
    if (own->sip.subscribe_reg == 1) CallAccontInternalSub(account, PA_E_EVENT_TYPE_REG, by_subscribe);
    if (own->sip.subscribe_service_right == 1)
        CallAccontInternalSub(account, PA_E_EVENT_TYPE_SERVICERIGHT, by_subscribe);
    if (own->sip.subscribe_ua_profile == 1) CallAccontInternalSub(account, PA_E_EVENT_TYPE_UAPROFILE, by_subscribe);
}

}  // namespace zan
