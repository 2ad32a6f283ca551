// Who the settings speak to. In these tests they only write down what they hear, and answer what a test wants.

#include <cstring>

#include "absent/windows.h"
#include "accounts/account_settings.h"
#include "accounts/registration.h"
#include "accounts/subscriptions.h"
#include "adapters/media/media_adapter.h"
#include "adapters/protocol/local_network.h"
#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_table.h"
#include "calls/media/devices.h"
#include "calls/media/engine.h"
#include "config/owners.h"
#include "platform/http/http.h"
#include "platform/media/media_api.h"
#include "service_rights/service_rights.h"

namespace zan {

namespace test {

namespace {

std::vector<std::string> calls;
std::map<std::string, uint32_t> answers;
uint32_t registration = unregistered;

std::string shown(const char* text) { return text ? '"' + std::string(text) + '"' : "none"; }
std::string shown(const void* pointer) { return pointer ? "..." : "none"; }

template <typename T>
std::string shown(const T& argument) {
    if constexpr (std::is_pointer_v<T>) {
        return shown(static_cast<const void*>(argument));
    } else {
        return std::to_string(argument);
    }
}

template <typename... Arguments>
uint32_t hear(const char* name, const Arguments&... arguments) {
    calls.push_back((name + ... + (" " + shown(arguments))));
    const auto answer = answers.find(name);
    return answer == answers.end() ? 0 : answer->second;
}

}  // namespace

std::string heard() {
    std::string all;
    for (const std::string& call : calls) all += (all.empty() ? "" : "; ") + call;
    calls.clear();
    return all;
}

void answer(const std::string& name, uint32_t result) { answers[name] = result; }

void set_registration(uint32_t state) { registration = state; }

media::AudioAbilities sound;
media::VideoAbilities video;

void forget_answers() {
    calls.clear();
    answers.clear();
    registration = unregistered;
}

}  // namespace test

using test::hear;
using Parameters = std::array<uint32_t, 9>;

#define HEARS0(name) \
    uint32_t name() { return hear(#name); }
#define HEARS1(name, A) \
    uint32_t name(A a) { return hear(#name, a); }
#define HEARS2(name, A, B) \
    uint32_t name(A a, B b) { return hear(#name, a, b); }
#define HEARS3(name, A, B, C) \
    uint32_t name(A a, B b, C c) { return hear(#name, a, b, c); }
#define HEARS4(name, A, B, C, D) \
    uint32_t name(A a, B b, C c, D d) { return hear(#name, a, b, c, d); }
#define HEARS5(name, A, B, C, D, E) \
    uint32_t name(A a, B b, C c, D d, E e) { return hear(#name, a, b, c, d, e); }

uint32_t MEDIA_GetAudioCaps(media::AudioAbilities* abilities) {
    *abilities = test::sound;
    return 0;
}
uint32_t MEDIA_GetVideoCaps(media::VideoAbilities* abilities) {
    *abilities = test::video;
    return 0;
}
uint32_t MEDIA_GetSecondVideoCaps(media::SecondVideoAbilities*) { return 1; }

uint32_t CallAccountGetRegisterState(uint32_t, uint32_t, uint32_t* state) {
    *state = test::registration;
    return 0;
}
void CallAccountRefreshSubAsyn(uint32_t account) { hear("CallAccountRefreshSubAsyn", account); }
uint32_t callAccountConvertH235Policy(uint32_t policy) { return policy; }
uint32_t tell_service_rights(uint32_t account, const char*, uint32_t) { return hear("tell_service_rights", account); }
void CallMainGetIPV4NetInfo(Ipv4Network* network) { network->address = 0x0100007F; }
void CallMainGetIPV6NetInfo(Ipv6Network* network) { *network = {}; }
void MprocSetMultiSliceMode(uint32_t mode) { hear("MprocSetMultiSliceMode", mode); }
void MprocSetVideoClarityFluencyPolicy(uint32_t data, uint32_t policy) {
    hear("MprocSetVideoClarityFluencyPolicy", data, policy);
}

// The accounts.
HEARS3(CallAccontInternalSub, uint32_t, uint32_t, uint32_t)
HEARS2(CallAccountCheckServerInfo, uint32_t, uint32_t)
HEARS2(CallAccountGetAccount, uint32_t, SIP_S_ACCOUNT*)
HEARS2(CallAccountGetSRVMNR, uint32_t, SIP_S_SRVMNR*)
HEARS1(rights_are_being_written, uint32_t)
HEARS2(CallAccountHookCfgChange, uint32_t, uint32_t)
HEARS4(CallAccountRegister, uint32_t, uint32_t, uint32_t, uint32_t)
HEARS2(CallAccountSetAllSipInfo, uint32_t, uint32_t)
HEARS3(CallAccountSubscribe, uint32_t, uint32_t, uint32_t)

// Running calls.
HEARS1(CallBaiscAccountIsIdle, uint32_t)
HEARS2(CallBasicCheckJointLineIsIdle, uint32_t, uint32_t)
HEARS1(CallBasicConfigMedia, uint32_t)
HEARS0(CallBasicDoAuxDynamicClarityOrFluencyPolicy)
HEARS0(CallBasicIsAllCallFree)
HEARS1(CallBasicSetFluidControl, uint32_t)
HEARS1(CallBasicSetIFrameMethod, uint32_t)
HEARS1(CallBasicSetMOSTime, uint32_t)
HEARS1(CallBasicSetQosInfo, uint32_t)
HEARS1(CallBasicSetToUseRedPtSwitch, uint32_t)
HEARS1(CallBasicSetUsePacketMode, uint32_t)
HEARS1(CallBasicSetUseTunl, uint32_t)
HEARS1(CallBasicSetVideoIndex, uint32_t)
HEARS1(CallWndGetWndRender, uint32_t)

// The network.
HEARS1(CallMainProcessNetConnected, const CALL_S_CFG_NET_ADDRESS*)
HEARS2(CallMainSetLocalAddr, uint32_t, uint32_t)

// The SIP stack.
HEARS2(SIP_SetBfcpLocalAddr, uint32_t, const LocalAddress*)
HEARS3(SIP_SetLocalAddr, uint32_t, const LocalAddress*, uint32_t)
HEARS1(SIP_CfgBfcpSetDSCPValue, uint32_t)
HEARS1(SIP_CfgTptDSetDSCPValue, uint32_t)
HEARS0(SIP_ChanResetAllEncrptSuite)
HEARS0(SIP_Clear3263Cache)
HEARS1(SIP_DropUnusedMediaLines, uint32_t)
HEARS1(SIP_EnableSecureSrtp, uint32_t)
HEARS1(SIP_SessionTimerLenient, uint32_t)
HEARS3(SIP_SetAccount, uint32_t, const SIP_S_ACCOUNT*, uint32_t)
HEARS1(SIP_SetAudioFec, uint32_t)
HEARS1(SIP_SetAuxArqEnable, uint32_t)
HEARS3(SIP_SetAuxSecVersion, uint32_t, uint32_t, uint32_t)
HEARS2(SIP_SetBfcpCfg, uint32_t, const SIP_S_BFCP_CFG*)
HEARS1(SIP_SetBfcpTlsParams, const void*)
HEARS1(SIP_SetCompareMode, uint32_t)
HEARS2(SIP_SetIPWhiteList, const PA_S_IP_ADDR*, uint32_t)
HEARS1(SIP_SetNetworkingEnvironment, uint32_t)
HEARS1(SIP_SetNotify180Instead, uint32_t)
HEARS1(SIP_SetPreOpenChanEnable, uint32_t)
HEARS1(SIP_SetPreventAttackEnable, uint32_t)
HEARS1(SIP_SetRegRefreshFlag, uint32_t)
HEARS2(SIP_SetSRVMNR, uint32_t, const SIP_S_SRVMNR*)
HEARS1(SIP_SetSipStackCfg, const SIP_S_STACK_CFG*)
HEARS2(SIP_SetSrtpEncryptSuite, uint32_t, uint32_t)
HEARS1(SIP_SetSrtpEncryptType, uint32_t)
HEARS1(SIP_SetSrtpMkiEnable, uint32_t)
HEARS1(SIP_SetStgMode, uint32_t)
HEARS1(SIP_SetStrictCheckCSEQ, uint32_t)
HEARS1(SIP_SetTlsAnonymous, uint32_t)
HEARS1(SIP_SetTlsRootCert, const char*)
HEARS1(SIP_SetTlsServerCert, const char*)
HEARS1(SIP_SetTlsServerKeyCert, const char*)
HEARS1(SIP_SetTlsServerKeyPsw, const char*)
HEARS2(SIP_SetTlsVersion, uint32_t, uint32_t)
HEARS1(SIP_SetUserAgent, const char*)
HEARS1(SIP_SetVCOMTICKTIME, uint32_t)
HEARS2(SIP_SetVideoArqEnable, uint32_t, uint32_t)
HEARS1(SIP_SetVideoBwIncludeAudio, uint32_t)
HEARS2(SIP_SetVideoFec, uint32_t, uint32_t)
HEARS3(SIP_SetVideoSecVersion, uint32_t, uint32_t, uint32_t)
HEARS4(SIP_UnSubscribe, uint32_t, uint32_t, uint32_t, const void*)
HEARS2(SIP_addSipCipherList, const uint32_t*, uint32_t)
HEARS2(SIP_setSipCipherList, const uint32_t*, uint32_t)

// The H.323 stack.
HEARS2(PA_SetDTMFMode, uint32_t, uint32_t)
HEARS1(PA_SetDomainCall, uint32_t)
HEARS2(PA_SetGKAddress, const char*, uint16_t)
HEARS1(PA_SetH235Policy, uint32_t)
HEARS3(PA_SetH323FastStart, uint32_t, uint32_t, uint32_t)
HEARS3(PA_SetH323SignalPort, uint32_t, uint32_t, uint32_t)
HEARS1(PA_SetH323StackLogEnable, uint32_t)
HEARS1(PA_SetH460Param, uint32_t)
HEARS1(PA_SetKedaSwtich, uint32_t)
HEARS1(PA_SetMaxBandWidth, uint32_t)
HEARS2(PA_SetMediaLoopParam, uint32_t, uint32_t)
HEARS1(PA_SetPolycomAuxMode, uint32_t)
HEARS3(PA_SetProductInfo, const char*, const char*, const char*)
HEARS1(PA_SetQ931Keepalive, uint32_t)
HEARS1(PA_SetQosParam, uint32_t)
HEARS2(PA_SetRasParam, uint32_t, uint32_t)
HEARS1(PA_SetSNP, uint32_t)
HEARS1(PA_SetSiteName, const char*)
HEARS1(PA_SetStackVersion, uint32_t)
HEARS3(PA_SetStaticNATAddress, uint32_t, uint8_t, const PA_S_IP_ADDR*)
HEARS1(PA_SetTerminalType, uint32_t)
HEARS1(PA_SetZTEM900, uint32_t)
HEARS1(PA_UseRemoteBandWidth, uint32_t)

// The media engine.
HEARS3(MEDIA_SetJitBuf_Params, uint32_t, uint32_t, uint32_t)
HEARS1(MEDIA_SetNetATE_Params, const Parameters*)
HEARS1(MEDIA_SetNetAte, uint32_t)
HEARS1(MEDIA_SetOpenSLESMode, uint32_t)
HEARS1(MprocGetMediaPTParam, MediaPayloadTypes*)
HEARS2(MprocSetArqLatency, uint32_t, uint32_t)
HEARS3(MprocSetAudioAnrAecAgc, uint32_t, uint32_t, uint32_t)
HEARS1(MprocSetAudioDscp, uint32_t)
HEARS1(MprocSetDataFunc, void*)
HEARS1(MprocSetForceIdrInfo, uint32_t)
HEARS1(MprocSetInputAudioIndex, uint32_t)
HEARS1(MprocSetLoosePortNego, uint32_t)
HEARS1(MprocSetMediaPTParam, const MediaPayloadTypes*)
HEARS1(MprocSetMobileAudioRoute, uint32_t)
HEARS1(MprocSetOutputAudioIndex, uint32_t)
HEARS2(MprocSetRTPPortRange, uint32_t, uint32_t)
HEARS1(MprocSetRtpBWLimitMode, uint32_t)
HEARS1(MprocSetRtpKeepAliveInterval, uint32_t)
HEARS1(MprocSetRtpRedirectInterval, uint32_t)
HEARS1(MprocSetSecCloseTime, uint32_t)
HEARS1(MprocSetSignalParam, const CALL_S_CFG_SIGNAL_VALUE*)
HEARS1(MprocSetSporadicAntiPkt, uint32_t)
HEARS2(MprocSetVideoARS, const CALL_S_CFG_ARS*, uint32_t)
HEARS1(MprocSetVideoCapRotateCtrlMode, uint32_t)
HEARS3(MprocSetVideoCaptureRotation, uint32_t, uint32_t, uint32_t)
HEARS2(MprocSetVideoDataRate, const CALL_S_CFG_DATA_RATE*, uint32_t)
HEARS2(MprocSetVideoDscp, uint32_t, uint32_t)
HEARS1(MprocSetVideoFecRate, const CALL_S_CFG_FEC_RATE*)
HEARS2(MprocSetVideoHDAccelerate, const CALL_S_CFG_HD_ACCELERATE*, uint32_t)
HEARS1(MprocSetVideoImage, const char*)
HEARS2(MprocSetVideoKeyFrameInterval, uint32_t, uint32_t)
HEARS1(MprocSetVideoMtu, uint32_t)
HEARS2(MprocSetVideoNetLossRate, uint32_t, uint32_t)
HEARS3(MprocSetVideoRTPPortRange, uint32_t, uint32_t, uint32_t)
HEARS4(MprocSetVideoRenderInfo, uint32_t, uint32_t, uint32_t, const call_s_video_render_info*)
HEARS1(MprocSetVoiceValue, const CALL_S_CFG_VOICE_VALUE*)
HEARS1(Mproc_EnableUpDownSpeed, uint32_t)
HEARS1(Mproc_SetLooseIPNego, uint32_t)
HEARS1(Mproc_SetMediaFirewallMode, uint32_t)
HEARS1(Mproc_SetVadFlag, uint32_t)

// The client.

// The portal and its rights.
HEARS0(ServiceRightIsLoggedIn)
HEARS4(ServiceRightNotifyRightChanged, uint32_t, uint32_t, const call_s_service_info*, const call_s_service_info*)
namespace http {
HEARS2(use_ciphers, const uint32_t*, uint32_t)
HEARS2(add_ciphers, const uint32_t*, uint32_t)
}  // namespace http

}  // namespace zan
