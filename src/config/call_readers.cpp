// How calls are placed and taken.

#include <algorithm>
#include <cstring>

#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/read.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// Callers take this value as "switched on".
constexpr uint32_t no_store = CALL_E_ERR_PARAM_ERROR;

}  // namespace

const CallSettings* CallConfigGetCallRegion(uint32_t account) {
    const UserSettings* settings = user_settings(account);
    return settings ? &settings->call : nullptr;
}

uint32_t CallConfigGetCallWaitEnable(uint32_t account) { return call_setting<&CallSettings::call_waiting>(account); }

void CallConfigSetCallWaitEnable(uint32_t account, uint32_t enable) {
    if (UserSettings* own = user_settings(account)) own->call.call_waiting = enable;
    if (UserSettings* shared = shared_settings()) shared->call.call_waiting = enable;
}

uint32_t CallConfigGetAnonymousEnable(uint32_t account) { return call_setting<&CallSettings::anonymous>(account); }
uint32_t CallConfigGetIpCallEnable(uint32_t account) { return call_setting<&CallSettings::ip_calls>(account); }

uint32_t CallConfigGetMobileVvmRight(uint32_t account) {
    return call_setting<&CallSettings::mobile_vvm_right>(account);
}

uint32_t CallConfigGetPreCompareEnable(uint32_t account) {
    return call_setting<&CallSettings::pre_compare>(account, no_store);
}

uint32_t CallConfigGetPreOpenChanEnable(uint32_t account) {
    return call_setting<&CallSettings::pre_open_channels>(account, no_store);
}

uint32_t CallConfigGetCheckSelfNumberEnable(uint32_t account) {
    return call_setting<&CallSettings::refuse_own_number>(account, no_store);
}

uint32_t CallConfigGetCheckExistNumberEnable(uint32_t account) {
    return call_setting<&CallSettings::refuse_number_in_call>(account, no_store);
}

uint32_t CallConfigIsPreferH323(uint32_t account) {
    const CallSettings* call = CallConfigGetCallRegion(account);
    if (!call) return 2;
    return call->preferred_protocol == protocol_h323 ? 1 : 0;
}

const CALL_S_CFG_MAX_CALL_NUM* CallConfigGetMaxCallNum(uint32_t account) {
    return call_place<&CallSettings::max_calls>(account);
}

const char* CallConfigGetOutgoingCode(uint32_t account) {
    const CallSettings* call = CallConfigGetCallRegion(account);
    return call ? call->outgoing_code : nullptr;
}

const char* CallConfigGetCompatibleSelfNum(uint32_t account) {
    const CallSettings* call = CallConfigGetCallRegion(account);
    return call ? call->own_number : nullptr;
}

const char* CallConfigGetAccessDomain(uint32_t account) {
    const CallSettings* call = CallConfigGetCallRegion(account);
    return call ? call->emergency_access_domain : nullptr;
}

const char* CallConfigGetH323SiteName(uint32_t account) {
    const CallSettings* call = CallConfigGetCallRegion(account);
    return call ? call->h323_site_name : nullptr;
}

const LocationSettings* CallConfigGetEmergencyNum(uint32_t account) {
    return call_place<&CallSettings::location>(account);
}

uint32_t CallConfigGetPresetMsg(uint32_t account, const char** message) {
    if (!message) return CALL_E_ERR_PARAM_ERROR;
    const CallSettings* call = CallConfigGetCallRegion(account);
    if (!call) return CALL_E_ERR_ERROR;
    *message = call->preset_message;
    return 0;
}

uint32_t CallConfigGetCallInfoReportEnable(uint32_t account, uint32_t* enable) {
    const CallSettings* call = CallConfigGetCallRegion(account);
    if (!call || !enable) return CALL_E_ERR_PARAM_ERROR;
    *enable = call->vqm_enabled;
    return 0;
}

uint32_t CallConfigGetCallInfoReportPeriod(uint32_t account, uint32_t* seconds) {
    const CallSettings* call = CallConfigGetCallRegion(account);
    if (!call || !seconds) return CALL_E_ERR_PARAM_ERROR;
    *seconds = call->vqm_interval;
    return 0;
}

uint32_t CallConfigGetMaxLocalConfCallNum(uint32_t account) {
    return call_setting<&CallSettings::max_local_conference_calls>(account);
}

uint32_t CallConfigIsLocalConfAudioMixOn(uint32_t account) {
    return call_setting<&CallSettings::no_local_conference_mix>(account) == 0 ? 1 : 0;
}

uint32_t CallConfigGetNtfRemoteCtrl(uint32_t account) {
    return call_setting<&CallSettings::notify_remote_control>(account);
}

uint32_t CallConfigGetIsReferAutoBye(uint32_t account) {
    return account < account_count ? call_setting<&CallSettings::refer_auto_bye>(account) : 0;
}

uint32_t CallConfigGetCallNumFilterHyphen(uint32_t account) {
    return call_setting<&CallSettings::strip_hyphens>(account);
}

uint32_t CallConfigGetContactWithBrimletSymbol(uint32_t account) {
    if (account >= account_count) return CALL_E_ERR_PARAM_ERROR;
    return CallConfigIsMutiUsed() ? call_setting<&CallSettings::brimlet_symbol_in_contact>(account) : 0;
}

uint32_t CallConfigContentTypeIsRegistered(uint32_t account, const char* media_type, const char* sub_type) {
    const CallSettings* call = CallConfigGetCallRegion(account);
    if (!call || !media_type || !sub_type) return 0;
    return std::ranges::any_of(call->content_types, [&](const CALL_S_CFG_CONTENT_TYPE& known) {
        return text_of(known.media_type) == media_type && text_of(known.sub_type) == sub_type;
    });
}

}  // namespace zan
