// What the rest of the service asks the settings. In multi-user mode each account answers for itself.
// Only the call thread may ask; addresses stay valid until the store or the account's copy is released.
#pragma once

#include <cstdint>

#include "config/joint_info.h"
#include "config/regions.h"
#include "config/stack_records.h"

namespace zan {

// By id. A get fills the buffer with zeroes first.
uint32_t CallConfigSetVal(uint32_t id, const void* value);
uint32_t CallConfigSaveVal(uint32_t id, const void* value);  // past the hooks
uint32_t CallConfigGetVal(uint32_t id, void* value, uint32_t size);

template <typename T>
uint32_t CallConfigGetVal(uint32_t id, T* value) {
    return CallConfigGetVal(id, value, sizeof(T));
}

// A number or switch; 0 when it can't be read.
inline uint32_t setting_number(uint32_t id) {
    uint32_t value = 0;
    CallConfigGetVal(id, &value, sizeof(value));
    return value;
}

// Takes the value of one id in place of the store. It stores it through CallConfigSaveVal() when it wants to.
using ConfigHook = uint32_t (*)(uint32_t id, const void* value, uint32_t protocol);
uint32_t CallConfigRegCfgHook(uint32_t protocol, uint32_t id, ConfigHook hook);
uint32_t CallConfigUnRegCfgHook(uint32_t id);

// Whole regions; null without a store or for an account of 24 and more.
SipAccountSettings* CallConfigGetSipAccount(uint32_t account);
H323AccountSettings* CallConfigGetH323Account(uint32_t account);
const CALL_S_CFG_SERVER* CallConfigGetServerCfgInfo(uint32_t account);
const PhoneEnvironment* CallConfigGetPhoneEnv(uint32_t account);
const CallSettings* CallConfigGetCallRegion(uint32_t account);
const MediaSettings* CallConfigGetMediaCfg(uint32_t account);
const BfcpSettings* CallConfigGetBfcpCfg(uint32_t account);
const ConferenceSettings* CallConfigGetConfCfg();

// Several users at once.
uint32_t CallConfigIsMutiUsed();
uint32_t CallConfigSetMutiUsed(uint32_t on);
uint32_t CallConfigReleaseAccountByID(uint32_t account, uint32_t protocol);
uint32_t CallConfigGetNoUseAccountID(uint32_t protocol);  // 0xFFFFFFFF: none is free
uint32_t CallConfigIsAccountEnable(uint32_t account, uint32_t protocol);
void CallConfigSetCurAccountID(uint32_t account);
uint32_t CallConfigGetCurAccountID();
void CallConfigSetOperAccountID(uint32_t account);
uint32_t CallConfigMultUserCheckCanSet(uint32_t account);

// Hands an account's settings to the stacks and the engine again: before its call, in multi-user mode.
uint32_t CallConfigReLoadEnvCfg(uint32_t account);
uint32_t CallConfigReLoadCfgByAccountID(uint32_t account);
uint32_t CallConfigReLoadDeviceSetByAccountID(uint32_t account);

uint32_t CallConfigSelectUrgencyCallAccount(uint32_t preferred, uint32_t* account);
struct AccountUserName {
    uint32_t account;
    char name[128];
};
uint32_t CallConfigSetAccountUserName(const AccountUserName* names, uint32_t count);
uint32_t CallConfigGetSipAccountInfo(uint32_t account, CALL_S_CFG_SIP_ACCOUNT* record);
uint32_t CallConfigGetH323AccountInfo(uint32_t account, CALL_S_CFG_H323_ACCOUNT* record);
uint32_t CallConfigSetConfPwdOfAccount(uint32_t account, const char* password);
uint32_t CallConfigGetAccountTransportMode(uint32_t account, uint32_t* mode);

// Rights and service numbers of an account.
uint32_t CallConfigGetServiceCfg(uint32_t account, call_s_serviceright_cfg* record);
uint32_t CallConfigGetServiceRightInfo(uint32_t account, uint32_t right, call_s_service_info* record);
uint32_t CallConfigCheckVoiceMailSubOn(uint32_t account);
uint32_t CallConfigIsCallWaitOn(uint32_t account);

struct ForwardInfo {
    uint32_t word;
    uint32_t kind;            // 0 always, 1 on busy, 2 no reply, 3 offline
    uint32_t server_forward;  // 0: this client forwards by itself
    uint32_t destination;     // 0 a number, 1 the voicemail
    char number[256];
};
uint32_t CallConfigGetForwardInfo(uint32_t account, uint32_t kind, uint32_t destination, ForwardInfo* record);

struct VoicemailAccess {
    uint32_t right;
    char number[256];
    char password[256];  // Base64
    uint32_t secure;
};
uint32_t CallConfigGetVoicemailNumByAccount(uint32_t account, VoicemailAccess* record);

// After a batch of access-code calls that switched do-not-disturb: tells the client who asked.
struct DndSwitch {
    uint32_t service_type;
    uint32_t requested;
    uint32_t local;
    uint32_t parameter;
    const char* client;
};
uint32_t CallConfigOnSwitchDNDResult(const uint32_t* results, uint32_t count, const DndSwitch* batch);

// Environment.
uint32_t CallConfigGetNetworkEnvironment(uint32_t account);
uint32_t CallConfigGetProductType(uint32_t account);
uint32_t CallConfigGetDeRegDisconnectTLS(uint32_t account);
void CallConfigGetUserAgent(uint32_t account, char* text, uint32_t size);
const char* CallConfigGetSipTlsRootCertPath(uint32_t account);
const char* CallConfigGetAccessDomain(uint32_t account);
const LocationSettings* CallConfigGetEmergencyNum(uint32_t account);
const CALL_S_CFG_H323_PRODUCT_INFO* CallConfigGetH323ProductInfo(uint32_t account);
const char* CallConfigGetH323SiteName(uint32_t account);
uint32_t CallConfigGetLogPrintMode(uint32_t* mode);
uint32_t CallConfigGetEnableLogout();
uint32_t CallConfigGetMobileVvmRight(uint32_t account);

uint32_t CallConfigSipTransModeIsUseTunl();
uint32_t CallConfigGetPreventAttack(uint32_t account);
uint32_t CallConfigGetSocketUseAllZeroIp(uint32_t account);
uint32_t CallConfigGetSipDscp(uint32_t account);
uint32_t CallConfigGetSipRejectType(uint32_t account);
uint32_t CallConfigGetSipRejectVideoType(uint32_t account);
uint32_t CallConfigGetSipRtpRedirection();
uint32_t CallConfigGetIsReferAutoBye(uint32_t account);
uint32_t CallConfigGetNtfRemoteCtrl(uint32_t account);
uint32_t CallConfigGetCorpDirSubState(uint32_t account);
uint32_t CallConfigGetPresenceSubEnable(uint32_t account);
uint32_t CallConfigGetContactWithBrimletSymbol(uint32_t account);
uint32_t CallConfigContentTypeIsRegistered(uint32_t account, const char* media_type, const char* sub_type);
uint32_t CallConfigGetCallNumFilterHyphen(uint32_t account);
void CallConfigGetLocalAddrInfo(uint32_t account, LocalAddress* record);
uint32_t CallConfigGetSipMediaCapCfg(uint32_t account, MediaLineSettings* record);

// Calls.
uint32_t CallConfigGetCallWaitEnable(uint32_t account);
void CallConfigSetCallWaitEnable(uint32_t account, uint32_t enable);
uint32_t CallConfigGetAnonymousEnable(uint32_t account);
uint32_t CallConfigGetIpCallEnable(uint32_t account);
uint32_t CallConfigGetPreCompareEnable(uint32_t account);
uint32_t CallConfigGetPreOpenChanEnable(uint32_t account);
uint32_t CallConfigGetCheckSelfNumberEnable(uint32_t account);
uint32_t CallConfigGetCheckExistNumberEnable(uint32_t account);
uint32_t CallConfigIsPreferH323(uint32_t account);
const CALL_S_CFG_MAX_CALL_NUM* CallConfigGetMaxCallNum(uint32_t account);
const char* CallConfigGetOutgoingCode(uint32_t account);
const char* CallConfigGetCompatibleSelfNum(uint32_t account);
uint32_t CallConfigGetPresetMsg(uint32_t account, const char** message);
uint32_t CallConfigGetCallInfoReportEnable(uint32_t account, uint32_t* enable);
uint32_t CallConfigGetCallInfoReportPeriod(uint32_t account, uint32_t* seconds);

uint32_t CallConfigGetLocalConfType(uint32_t* type);
uint32_t CallConfigGetMaxLocalConfCallNum(uint32_t account);
uint32_t CallConfigIsLocalConfAudioMixOn(uint32_t account);
uint32_t CallConfigGetIsUseKobbConfctrl();

// Media.
uint32_t CallConfigGetSrtpMode(uint32_t account, uint32_t* mode);
uint32_t CallConfigIsSupportVideo();
uint32_t CallConfigGetVideoPreviewType(uint32_t account);
uint32_t CallConfigGetBfcpEnable(uint32_t account);
void CallConfigGetBfcpTlsCfg(uint32_t account, uint32_t* transport, uint32_t* tls_mode);
uint32_t CallConfigGetMosThreshold(uint32_t account);
uint32_t CallConfigGetMosNtfType(uint32_t account);
void CallConfigGetMosReportCfg(uint32_t account, uint32_t* enable, uint32_t* milliseconds);

// Devices.
uint32_t CallConfigSyncMediaAbility(uint32_t account);
void CallConfigGetMicDevices(uint32_t account, uint32_t* count, CALL_S_DEVICE_INFO* devices);
void CallConfigGetSpeakDevices(uint32_t account, uint32_t* count, CALL_S_DEVICE_INFO* devices);
void CallConfigGetVideoDevices(uint32_t account, uint32_t* count, CALL_S_DEVICE_INFO* devices);
void CallConfigSetAudioInputIndex(uint32_t account, uint32_t index);
void CallConfigGetAudioInputIndex(uint32_t account, uint32_t* index);
void CallConfigSetAudioOutputIndex(uint32_t account, uint32_t index);
void CallConfigGetAudioOutputIndex(uint32_t account, uint32_t* index);
void CallConfigSetVideoIndex(uint32_t account, uint32_t index);
void CallConfigGetVideoIndex(uint32_t account, uint32_t* index);
void CallConfigSetMobileAudioRoute(uint32_t account, uint32_t route);
void CallConfigGetHdAccelerate(uint32_t account, CALL_S_CFG_HD_ACCELERATE* switches);
void CallConfigSetVideoOrient(uint32_t account, uint32_t camera, const call_s_video_orient* orientation);
void CallConfigSetAudioSchemeEnable(uint32_t changed);
uint32_t CallConfigGetAudioSchemeEnable();

// Paging groups.
uint32_t CallConfigGetPagingEnable();
const CALL_S_CFG_PAGING* CallConfigGetPagingGrpByID(uint32_t slot);
uint32_t CallConfigGetAccountPaging(uint32_t account, uint32_t* groups);
uint32_t CallConfigSavePagingCfg(uint32_t account, const CALL_S_PAGING_GROUP (*groups)[10]);
void CallConfigClearAccountPagingCfg(uint32_t account);

// The settings as two pages of text. Answers the length.
uint32_t CallConfigPrintCfg(uint32_t argument_count, const char* const* arguments, char* text, uint32_t size);

}  // namespace zan
