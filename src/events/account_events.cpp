// Registration, login and rights of accounts.

#include "common/log.h"
#include "config/config_readers.h"
#include "events/client_names.h"
#include "events/events.h"
#include "events/post_event.h"

namespace zan {

static uint32_t tell_everybody(uint32_t event, const CALL_S_SIPACCOUNT_INFO* info) {
    if (!info) {
        LOG_ERROR("Null pointer!");
        return CALL_E_ERR_PARAM_ERROR;
    }
    constexpr const char* states[] = {"UNREGISTER", "REGISTERING", "DEREGISTERING", "REGISTERED", "BUTT"};
    LOG_INFO("%sAccountID=%u,enRegState=%u<%s>,ulReasonCode=%u", event == CALL_E_EVT_SIPACCOUNT_INFO ? "Sip" : "H323 ",
             info->ulSipAccountID, info->enRegState, states[info->enRegState % 5], info->ulReasonCode);
    for_each_client([&](const std::string& client) { post_event_to(client, event, {}, info); });
    return 0;
}

uint32_t CALL_NotifySipAccountInfo(const CALL_S_SIPACCOUNT_INFO* info) {
    return tell_everybody(CALL_E_EVT_SIPACCOUNT_INFO, info);
}

uint32_t CALL_NotifyH323AccountInfo(const CALL_S_SIPACCOUNT_INFO* info) {
    return tell_everybody(CALL_E_EVT_H323ACCOUNT_INFO, info);
}

uint32_t CALL_NotifyServerLinkOk(uint8_t server, uint32_t event) { return post_event(event, {server}); }

uint32_t CALL_NotifyAuthorizeResult(uint32_t result) {
    return post_event(result == 0 ? CALL_E_EVT_CALL_AUTHORIZE_SUCCESS : CALL_E_EVT_CALL_AUTHORIZE_FAILED, {result});
}

uint32_t CALL_NotifyLogOut() { return post_event(CALL_E_EVT_CALL_LOGOUT_NOTIFY); }

uint32_t CallServiceNotifyUiReloginRequest() { return post_event(CALL_E_EVT_MESSAGE_RELOGIN_REQUEST); }

uint32_t CALL_InfoForceUnreg(uint32_t account, const CALL_S_FORCE_UNREG_INFO* info) {
    return post_event(CALL_E_EVT_FORCEUNREG_INFO, {account}, info);
}

uint32_t CALL_NotifySipAuthType(uint32_t account, uint32_t type) {
    return post_event(CALL_E_EVT_SIP_AUTH_TYPE, {account, type});
}

uint32_t CALL_NotifyNewServiceRightD(uint32_t account, const char* caller, uint32_t line) {
    call_s_serviceright_cfg rights{};
    if (CallConfigGetServiceCfg(account, &rights) != 0) {
        LOG_ERROR("%s(%u): no service rights of account %u", caller, line, account);
        return CALL_E_ERR_PARAM_ERROR;
    }
    std::string granted, registered;
    for (const call_s_service_info& right : rights.rights) {
        granted += right.right ? '1' : '0';
        registered += right.registered ? '1' : '0';
    }
    LOG_INFO("%s(%u): Right: %s, Register: %s", caller, line, granted.c_str(), registered.c_str());
    return post_event(CALL_E_EVT_NEW_SERVICE_RIGHT, {account}, rights);
}

uint32_t CALL_NotifyNewConfig(uint32_t account, uint32_t data_type, const void* data, uint32_t length) {
    return post_event(CALL_E_EVT_NEW_CONFIG, {account, data_type}, bytes_at(data, length));
}

uint32_t CALL_NotifyAutoGkInfo(const CALL_S_GK_ADDR* gatekeeper) {
    return post_event(CALL_E_EVT_AUTO_GK_INFO, {}, gatekeeper);
}

uint32_t CALL_NotifyAltGkInfo(uint32_t count, const CALL_S_GK_ADDR* gatekeepers) {
    return post_event(CALL_E_EVT_ALT_GK_INFO, {count}, rows(gatekeepers, count));
}

uint32_t CALL_NotifyUnSupportedConvene(uint32_t account, uint32_t flag) {
    return post_event(CALL_E_EVT_REG_UNSUPORTED_CONEVNE, {account, flag});
}

uint32_t CALL_NotifyStartH323StackResult(uint32_t result) {
    return post_event(CALL_E_EVT_START_H323_STACK_RESULT, {result});
}

uint32_t CALL_NotifySipPortChange(uint32_t port) { return post_event(CALL_E_EVT_SIPPORT_CHANGE, {port}); }

}  // namespace zan
