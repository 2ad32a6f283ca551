// An account's settings, as the SIP stack takes them.

#include <algorithm>
#include <array>

#include "accounts/account_settings.h"
#include "adapters/protocol/protocol_adapter.h"
#include "common/calls_of_account.h"
#include "common/log.h"
#include "common/quotes.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/protected_secret.h"
#include "config/store.h"
#include "platform/crypto/crypto.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// What a firewall lets pass, as far as an account sees it.
enum Firewall : uint32_t { everything = 0, only_udp = 1, only_https = 2 };
constexpr uint16_t https_port = 443;

Firewall firewall() {
    const UserSettings* settings = shared_settings();
    return settings ? Firewall{settings->call.firewall_mode} : everything;
}

void copy_server(const CALL_S_CFG_SERVER& from, SIP_S_SERVER& to) {
    copy_text(to.acAddr, text_of(from.address));
    to.usPort = firewall() == only_https ? https_port : static_cast<uint16_t>(from.port);
}

using Servers = std::array<const CALL_S_CFG_SERVER*, sip_server_count>;

void copy_servers(const Servers& from, SIP_S_SERVER (&to)[sip_server_count]) {
    for (size_t i = 0; i < from.size(); ++i) copy_server(*from[i], to[i]);
}

uint32_t transport_of(const SipSettings& settings) {
    if (firewall() == only_udp) return sip_udp;
    if (firewall() == only_https) return sip_tls;
    switch (settings.transport_mode) {
        case 1:
            return sip_tls;
        case 2:
            return sip_tcp;
        case 4:  // UDP through the company's tunnel
            CallBasicSetUseTunl(1);
            return sip_udp;
        default:
            return sip_udp;
    }
}

template <typename Record, typename Fill>
uint32_t fill_for(uint32_t account, Record* record, Fill fill) {
    const SipAccountSettings* settings = CallConfigGetSipAccount(account);
    if (!settings) return CALL_E_ERR_SIPID_NOEXIST;
    if (!record) return CALL_E_ERR_PARAM_ERROR;
    *record = {};
    return fill(*settings, *record);
}

}  // namespace

uint32_t CallAccountGetAccount(uint32_t account, SIP_S_ACCOUNT* record) {
    constexpr uint32_t shortest_registration = 30;  // s
    return fill_for(account, record, [&](const SipAccountSettings& own, SIP_S_ACCOUNT& to) {
        copy_servers({&own.registrar, &own.registrar_backup1, &own.registrar_backup2, &own.registrar_backup3,
                      &own.registrar_local},
                     to.astServer);
        copy_servers({&own.proxy, &own.proxy_backup1, &own.proxy_backup2, &own.proxy_backup3, &own.proxy_local},
                     to.astProxyServer);

        const CALL_S_CFG_ACCOUNT_AUTH& auth = own.account.auth;
        copy_text(to.aszUserID, text_of(auth.number));
        copy_text(to.aszUserName, text_of(auth.username[0] ? auth.username : auth.number));
        copy_text(to.aszDisplayName, without_quotes(text_of(own.account.label)));
        copy_text(to.aszUCAccount, text_of(own.account.uc_account));
        copy_text(to.aszPGMNumber, text_of(own.account.pgm_number));

        uint32_t lasts = own.sip.register_timeout;
        if (lasts < shortest_registration) {
            LOG_WARNING("RegistTimeout too short: %u, using default: %u", lasts, shortest_registration);
            lasts = shortest_registration;
            CallConfigGetSipAccount(account)->sip.register_timeout = lasts;
        }
        to.szTimeOut = {lasts, own.sip.reregister_timeout, own.sip.subscribe_timeout};
        if (const CallSettings* calls = CallConfigGetCallRegion(account)) to.bUseVppCallID = calls->use_vpp_call_id;
        to.bEnableEUASubscribe = own.sip.corporate_directory;
        return uint32_t{0};
    });
}

uint32_t CallAccountGetSRVMNR(uint32_t account, SIP_S_SRVMNR* record) {
    constexpr uint32_t disaster_modes = 2;
    return fill_for(account, record, [&](const SipAccountSettings& own, SIP_S_SRVMNR& to) -> uint32_t {
        const PhoneEnvironment* environment = CallConfigGetPhoneEnv(account);
        if (!environment) return CALL_E_ERR_CONFIG_ERROR;
        if (environment->disaster_recovery_mode < disaster_modes) to.enMethod = environment->disaster_recovery_mode;
        to.enTransMode = transport_of(own.sip);
        to.bTlsNoStandard = own.sip.tls_nonstandard;
        to.ulInviteSwitchTime = own.sip.switch_call_timeout;
        return 0;
    });
}

uint32_t CallAccountGetSGNMNR(uint32_t account, SIP_S_SGNMNR* record) {
    return fill_for(account, record, [](const SipAccountSettings& own, SIP_S_SGNMNR& to) {
        to.ulCLIPAlertHeaderPAI = own.sip.pai_priority & 1;
        to.ulUriSchemeTel = own.sip.uri_scheme & 1;
        to.ulSubSwitch = own.sip.subscribe_reg;
        to.enUserType = own.sip.user_type;
        to.ulPEarlyMedia = own.sip.early_media;
        return uint32_t{0};
    });
}

uint32_t CallAccountGetSGNINFO(uint32_t account, SIP_S_SGNINFO* record) {
    return fill_for(account, record, [&](const SipAccountSettings& own, SIP_S_SGNINFO& to) {
        to.ucSupported100RelFlag = own.sip.support_100rel & 1;
        to.ucAllowPRACKFlag = own.sip.allow_prack & 1;
        to.ucAllowUPDATEFlag = own.sip.allow_update & 1;
        to.ucAllowSUBSCRIBEFlag = own.sip.allow_subscribe & 1;
        to.ucAllowNOTIFYFlag = own.sip.allow_notify & 1;
        to.ucAllowINFOFlag = own.sip.allow_info & 1;
        to.ucAllowREFERFlag = own.sip.allow_refer & 1;
        to.ucAllowMESSAGEFlag = own.sip.allow_message & 1;
        to.ucRequire100RelFlag = own.sip.require_100rel & 1;
        CallConfigGetUserAgent(account, to.aszUserAgent, sizeof(to.aszUserAgent));
        to.ulExpires = own.sip.register_timeout;
        return uint32_t{0};
    });
}

uint32_t CallAccountSetAllSipInfo(uint32_t account, uint32_t rebuild) {
    SIP_S_SRVMNR service;
    SIP_S_SGNMNR manner;
    SIP_S_SGNINFO information;
    SIP_S_ACCOUNT record;
    const char* failed = [&]() -> const char* {
        if (CallAccountGetSRVMNR(account, &service) || SIP_SetSRVMNR(account, &service)) return "SRVMNR";
        if (CallAccountGetSGNMNR(account, &manner) || SIP_SetSGNMNR(account, &manner)) return "SGNMNR";
        if (CallAccountGetSGNINFO(account, &information) || SIP_SetSGNINFO(account, &information)) return "SGNINFO";
        if (CallAccountGetAccount(account, &record) || SIP_SetAccount(account, &record, rebuild)) return "account";
        return nullptr;
    }();
    if (!failed) return 0;
    LOG_ERROR("Account[%u]: set %s fail", account, failed);
    return 0xFFFFFFFF;
}

uint32_t CallAccountGetSipCfg(SIP_S_CONFIG* config, uint32_t main_account) {
    if (!config) return CALL_E_ERR_PARAM_ERROR;
    *config = {};
    for (uint32_t account = 0; account < account_count; ++account) {
        CallAccountGetSGNINFO(account, &config->astSgnInfo[account]);
        CallAccountGetSGNMNR(account, &config->astSgnMnr[account]);
        CallAccountGetSRVMNR(account, &config->astSrvMnr[account]);
        CallAccountGetAccount(account, &config->astAccount[account]);
    }
    SIP_S_STACK_CFG& stack = config->SipStackCfg;
    if (const SipAccountSettings* own = CallConfigGetSipAccount(main_account)) {
        stack.ulT1 = own->sip.t1;
        stack.ulT2 = own->sip.t2;
        stack.bEnableSessionTimer = own->sip.session_timer;
        stack.ulSessionExpires = own->sip.session_time;
        stack.ulSessionUpdateMode = own->sip.session_update_mode;
    }
    stack.ulDscpValue = CallConfigGetSipDscp(main_account);
    copy_text(stack.acTLSRootCertPath, text_or_empty(CallConfigGetSipTlsRootCertPath(main_account)));

    config->PhoneEnvir.ulNetworkingEnvironment = CallConfigGetNetworkEnvironment(main_account);
    config->bPreventAttack = CallConfigGetPreventAttack(main_account);
    config->bIsPreOpenChan = CallConfigGetPreOpenChanEnable(main_account);
    copy_text(config->acAccessDomain, text_or_empty(CallConfigGetAccessDomain(main_account)));
    if (const LocationSettings* place = CallConfigGetEmergencyNum(main_account)) {
        config->bIsTakeLBS = place->enabled;
        copy_text(config->acChassisID, text_of(place->chassis_id));
        copy_text(config->acPortID, text_of(place->port_id));
        copy_text(config->acSystemName, text_of(place->system_name));
    }
    CallConfigGetLocalAddrInfo(main_account, &config->stLocalAddr);
    return 0;
}

}  // namespace zan
