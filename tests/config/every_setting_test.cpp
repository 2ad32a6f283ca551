// Every setting is set once, read back, and tells those whom it concerns.

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <set>

#include "config/config_readers.h"
#include "config/owners.h"
#include "config/store.h"
#include "zan_call/config_ids.h"
#include "zan_call/errors.h"

namespace zan {
namespace {

using Bytes = std::vector<std::byte>;

// What a new value is applied to at once. All others are read when they are needed.
const std::map<uint32_t, const char*> effects = {
    {CALL_D_CFG_ENV_USEAGENT, "SIP_SetUserAgent \"text\""},
    {CALL_D_CFG_SERVER_H323_PRIMARY, "PA_SetGKAddress \"\" 0"},
    {CALL_D_CFG_NET_NETADDRESS, "CallMainProcessNetConnected ..."},
    {CALL_D_CFG_SERVRIGHT_FIRST, "ServiceRightNotifyRightChanged 0 0 ... ...; ServiceRightIsLoggedIn"},
    {CALL_D_CFG_SERVPARAM, "ServiceRightIsLoggedIn"},
    {CALL_D_CFG_DSCP_ENABLE,
     "SIP_CfgTptDSetDSCPValue 0; MprocSetAudioDscp 0; MprocSetVideoDscp 0 0; MprocSetVideoDscp 0 1; "
     "SIP_CfgBfcpSetDSCPValue 0"},
    {CALL_D_CFG_DSCP_AUDIO, "MprocSetAudioDscp 0"},
    {CALL_D_CFG_DSCP_VIDEO, "MprocSetVideoDscp 0 0"},
    {CALL_D_CFG_DSCP_SIP, "SIP_CfgTptDSetDSCPValue 0"},
    {CALL_D_CFG_DSCP_DATA, "MprocSetVideoDscp 0 1"},
    {CALL_D_CFG_DSCP_BFCP, "SIP_CfgBfcpSetDSCPValue 0"},
    {CALL_D_CFG_SIP_PORT, "CallMainSetLocalAddr 0 0"},
    {CALL_D_CFG_SIP_SUBSCRIBE_TIMEOUT, "CallAccountSetAllSipInfo 0 0; CallAccountRefreshSubAsyn 0"},
    {CALL_D_CFG_SIP_SESSIONTIMER_ENABLE, "SIP_SetSipStackCfg ..."},
    {CALL_D_CFG_SIP_SESSIONTIME, "SIP_SetSipStackCfg ..."},
    {CALL_D_CFG_SIP_TLS_ROOTCERTPATH, "SIP_SetTlsRootCert \"text\""},
    {CALL_D_CFG_SIP_TRANS_MODE, "SIP_Clear3263Cache; CallAccountGetSRVMNR 0 ...; SIP_SetSRVMNR 0 ..."},
    {CALL_D_CFG_SIP_ENABLE_CORPORATE_DIRECTORY, "CallAccountGetAccount 0 ...; SIP_SetAccount 0 ... 0"},
    {CALL_D_CFG_SIP_ENABLE_PRESENCE_Vantor, "CallAccountSubscribe 0 11 1"},
    {CALL_D_CFG_SIP_USE_VPP_CALLID, "CallAccountGetAccount 0 ...; SIP_SetAccount 0 ... 0"},
    {CALL_D_CFG_SIP_PREVENT_ATTACK, "SIP_SetPreventAttackEnable 0"},
    {CALL_D_CFG_SIP_SESSIONTIMER_LENIENT, "SIP_SessionTimerLenient 1"},
    {CALL_D_CFG_SIP_STRICT_CHECK_CSEQ, "SIP_SetStrictCheckCSEQ 1"},
    {CALL_D_CFG_SIP_TLS_SERVERCERTPATH, "SIP_SetTlsServerCert \"text\""},
    {CALL_D_CFG_SIP_TLS_SERVER_KEYCERTPATH, "SIP_SetTlsServerKeyCert \"text\""},
    {CALL_D_CFG_SIP_TLS_ANONYMOUS_ENABLE, "SIP_SetTlsAnonymous 1"},
    {CALL_D_CFG_SIP_TLS_PORT, "CallMainSetLocalAddr 0 0"},
    {CALL_D_CFG_SIP_TLS_SERVER_KEYFILEPSW, "SIP_SetTlsServerKeyPsw \"text\""},
    {CALL_D_CFG_SIP_TLS_VERSION, "SIP_SetTlsVersion 4 6"},
    {CALL_D_CFG_SIP_TLS_SERVER_VERSION, "SIP_SetTlsVersion 4 4"},
    {CALL_D_CFG_BFCP_TLS_PARAMS, "SIP_SetBfcpTlsParams ...; SIP_SetBfcpCfg 0 ...; SIP_SetBfcpLocalAddr 0 ..."},
    {CALL_D_CFG_SIP_SESSION_UPDATEMODE, "SIP_SetSipStackCfg ..."},
    {CALL_D_CFG_SIP_SUB_AUTH_TYPE, "CallAccountSubscribe 0 13 1"},
    {CALL_D_CFG_SIP_MEDIA_COMPARE_MODE, "SIP_SetCompareMode 1"},
    {CALL_D_CFG_SIP_NTF_180_INSTEAD, "SIP_SetNotify180Instead 1"},
    {CALL_D_CFG_SIP_VCOM_TICKTIME, "SIP_SetVCOMTICKTIME 11"},
    {CALL_D_CFG_SIP_ENABLE_TCP_LISTEN, "SIP_SetLocalAddr 0 ... 0"},
    {CALL_D_CFG_H323_PORT, "PA_SetH323SignalPort 0 1 0"},
    {CALL_D_CFG_H323_H235_POLICY, "PA_SetH235Policy 0"},
    {CALL_D_CFG_H323_H460_ENABLE, "PA_SetH460Param 0"},
    {CALL_D_CFG_H323_STACK_VER, "PA_SetStackVersion 1"},
    {CALL_D_CFG_H323_GK_TTL, "PA_SetRasParam 1 60"},
    {CALL_D_CFG_H323_Q931_KEEP_ALIVE_SEND_ENABLE, "PA_SetQ931Keepalive 0"},
    {CALL_D_CFG_H323_FAST_START_ENABLE, "PA_SetH323FastStart 1 0 0"},
    {CALL_D_CFG_H323_TUNNELING_ENABLE, "PA_SetH323FastStart 1 1 0"},
    {CALL_D_CFG_H323_TERMINAL_TYPE, "PA_SetTerminalType 0"},
    {CALL_D_CFG_H323_STATIC_NAT, "PA_SetStaticNATAddress 1 0 ..."},
    {CALL_D_CFG_H323_RAS_RRQ_INTERVAL, "PA_SetRasParam 1 0"},
    {CALL_D_CFG_H323_MEDIA_LOOP_ENABLE, "PA_SetMediaLoopParam 0 0"},
    {CALL_D_CFG_H323_MEDIA_LOOP_AUTORSP, "PA_SetMediaLoopParam 0 1"},
    {CALL_D_CFG_H323_SNP_ENABLE, "PA_SetSNP 1"},
    {CALL_D_CFG_H323_STACK_LOG_ENABLE, "PA_SetH323StackLogEnable 1"},
    {CALL_D_CFG_H323_VIDEO_FAST_START, "PA_SetH323FastStart 1 1 1"},
    {CALL_D_CFG_H323_PRODUCT_INFO, "PA_SetProductInfo \"\" \"\" \"\""},
    {CALL_D_CFG_H323_KEDA_SWITCH, "PA_SetKedaSwtich 1"},
    {CALL_D_CFG_H323_SITE_NAME, "PA_SetSiteName \"text\""},
    {CALL_D_CFG_H323_POLYCOM_AUX_MODE, "PA_SetPolycomAuxMode 1"},
    {CALL_D_CFG_H323_DSCP, "PA_SetQosParam 1"},
    {CALL_D_CFG_H323_USE_REMOTE_Q931_BAND_WIDTH, "PA_UseRemoteBandWidth 1"},
    {CALL_D_CFG_H323_DOMAIN_CALL, "PA_SetDomainCall 1"},
    {CALL_D_CFG_CALL_PREOPENCHAN_ENABLE, "SIP_SetPreOpenChanEnable 0"},
    {CALL_D_CFG_MAX_BAND_WIDTH, "PA_SetMaxBandWidth 0"},
    {CALL_D_CFG_FIREWALL_MODE, "SIP_SetStgMode 1; SIP_SetLocalAddr 0 ... 0; Mproc_SetMediaFirewallMode 1"},
    {CALL_D_CFG_AUTO_ADJUST_BANDWIDTH_ENABLE, "Mproc_EnableUpDownSpeed 1"},
    {CALL_D_CFG_CONF_ZTE_M900, "PA_SetZTEM900 1"},
    {CALL_D_CFG_MEDIA_SRTPMKI, "SIP_SetSrtpMkiEnable 1"},
    {CALL_D_CFG_MEDIA_SRTP_MODE, "SIP_SetSrtpEncryptType 2"},
    {CALL_D_CFG_MEDIA_USEPACKMODE, "CallBasicSetUsePacketMode 0"},
    {CALL_D_CFG_MEDIA_DEL_PORT0_LINE, "SIP_DropUnusedMediaLines 1"},
    {CALL_D_CFG_MEDIA_ENABLE_SRTP_ONLY_SIPS, "SIP_EnableSecureSrtp 1"},
    {CALL_D_CFG_MEDIA_LOOSE_PORT_NEGO, "MprocSetLoosePortNego 1"},
    {CALL_D_CFG_MEDIA_WND_PARAM, "CallWndGetWndRender 0; CallWndGetWndRender 1; MprocSetVideoRenderInfo 0 0 0 ..."},
    {CALL_D_CFG_MEDIA_SPORADIC_ANTIPKT, "MprocSetSporadicAntiPkt 1"},
    {CALL_D_CFG_MEDIA_FORCE_IDR_INFO, "MprocSetForceIdrInfo 1"},
    {CALL_D_CFG_MEDIA_SDP_CT, "PA_SetMaxBandWidth 1"},
    {CALL_D_CFG_MEDIA_IFRAME_METHOD, "CallBasicSetIFrameMethod 1"},
    {CALL_D_CFG_MEDIA_FLUID_CONTROL, "CallBasicSetFluidControl 1"},
    {CALL_D_CFG_MEDIA_SEC_CLOSETIME, "MprocSetSecCloseTime 1"},
    {CALL_D_CFG_MEDIA_RTP_BW_LIMIT_MODE, "MprocSetRtpBWLimitMode 1"},
    {CALL_D_CFG_MEDIA_VIDEO_MTU, "MprocSetVideoMtu 1"},
    {CALL_D_CFG_MEDIA_MULTISLICE_MODE, "MprocSetMultiSliceMode 1"},
    {CALL_D_CFG_MEDIA_LOOSE_IP_NEGO, "Mproc_SetLooseIPNego 1"},
    {CALL_D_CFG_MEDIA_BW_CALC_POLICY, "SIP_SetVideoBwIncludeAudio 1"},
    {CALL_D_CFG_MEDIA_RTPREDIRECT_INTERVAL, "MprocSetRtpRedirectInterval 1"},
    {CALL_D_CFG_MEDIA_RTP_KEEPALIVE_INTERVAL, "MprocSetRtpKeepAliveInterval 1"},
    {CALL_D_CFG_AUDIO_ANR, "MprocSetAudioAnrAecAgc 1 0 0"},
    {CALL_D_CFG_AUDIO_AEC, "MprocSetAudioAnrAecAgc 1 1 0"},
    {CALL_D_CFG_AUDIO_AGC, "MprocSetAudioAnrAecAgc 1 1 1"},
    {CALL_D_CFG_AUDIO_DTMF_MODE, "MprocGetMediaPTParam ...; MprocSetMediaPTParam ...; PA_SetDTMFMode 1 0"},
    {CALL_D_CFG_AUDIO_DTMF_PT, "MprocGetMediaPTParam ...; MprocSetMediaPTParam ..."},
    {CALL_D_CFG_AUDIO_ILBCMODE, "MprocGetMediaPTParam ...; MprocSetMediaPTParam ..."},
    {CALL_D_CFG_AUDIO_NETATELEVEL, "MEDIA_SetNetAte 0"},
    {CALL_D_CFG_AUDIO_VADFLAG, "Mproc_SetVadFlag 1"},
    {CALL_D_CFG_AUDIO_PORT_RANGE, "MprocSetRTPPortRange 11000 11019"},
    {CALL_D_CFG_AUDIO_ILBC_PT, "MprocGetMediaPTParam ...; MprocSetMediaPTParam ..."},
    {CALL_D_CFG_AUDIO_AACLD_PT, "MprocGetMediaPTParam ...; MprocSetMediaPTParam ..."},
    {CALL_D_CFG_AUDIO_G7221_PT, "MprocGetMediaPTParam ...; MprocSetMediaPTParam ..."},
    {CALL_D_CFG_AUDIO_G7222_PT, "MprocGetMediaPTParam ...; MprocSetMediaPTParam ..."},
    {CALL_D_CFG_AUDIO_VOICEVALUE, "MprocSetVoiceValue ..."},
    {CALL_D_CFG_AUDIO_SIGNALVALUE, "MprocSetSignalParam ..."},
    {CALL_D_CFG_AUDIO_FEC2, "SIP_SetAudioFec 0"},
    {CALL_D_CFG_AUDIO_DTMF_SIGNAL_INPUT, "PA_SetDTMFMode 4 0"},
    {CALL_D_CFG_AUDIO_NETATE, "MEDIA_SetNetATE_Params ..."},
    {CALL_D_CFG_AUDIO_JITTER_BUF, "MEDIA_SetJitBuf_Params 1 0 0"},
    {CALL_D_CFG_AUDIO_OPENSLES_MODE, "MEDIA_SetOpenSLESMode 1"},
    {CALL_D_CFG_AUDIO_NETATE_REDPT_SWITCH, "CallBasicSetToUseRedPtSwitch 0"},
    {CALL_D_CFG_VIDEO_DEFAULT_IMAGE, "MprocSetVideoImage \"text\""},
    {CALL_D_CFG_VIDEO_ARQ, "SIP_SetVideoArqEnable 1 0"},
    {CALL_D_CFG_VIDEO_TACTIC, "MprocSetVideoClarityFluencyPolicy 0 1"},
    {CALL_D_CFG_VIDEO_ERRORCORRECTING, "SIP_SetVideoFec 1 0"},
    {CALL_D_CFG_VIDEO_DATARATE, "MprocSetVideoDataRate ... 0"},
    {CALL_D_CFG_VIDEO_HDACCELERATE, "MprocSetVideoHDAccelerate ... 0"},
    {CALL_D_CFG_VIDEO_KEYFRAMEINTERVAL, "MprocSetVideoKeyFrameInterval 0 0"},
    {CALL_D_CFG_VIDEO_ARS, "MprocSetVideoARS ... 0"},
    {CALL_D_CFG_VIDEO_CAPTURE_ROTATION, "MprocSetVideoCaptureRotation 0 0 1"},
    {CALL_D_CFG_VIDEO_PORT_RANGE, "MprocSetVideoRTPPortRange 11000 11019 0"},
    {CALL_D_CFG_VIDEO_NETLOSSRATE, "MprocSetVideoNetLossRate 0 0"},
    {CALL_D_CFG_VIDEO_CAP_ROTATE_CTRL_MODE, "MprocSetVideoCapRotateCtrlMode 1"},
    {CALL_D_CFG_VIDEO_SEC_VERSION, "SIP_SetVideoSecVersion 1 0 0"},
    {CALL_D_CFG_VIDEO_ARQ_LATENCY, "MprocSetArqLatency 1 0"},
    {CALL_D_CFG_VIDEO_SVC_ARQ, "SIP_SetVideoArqEnable 1 1"},
    {CALL_D_CFG_VIDEO_FEC_RATE, "MprocSetVideoFecRate ..."},
    {CALL_D_CFG_DATA_ARQ, "SIP_SetAuxArqEnable 1"},
    {CALL_D_CFG_DATA_TACTIC, "MprocSetVideoClarityFluencyPolicy 1 1; CallBasicDoAuxDynamicClarityOrFluencyPolicy"},
    {CALL_D_CFG_DATA_ERRORCORRECTING, "SIP_SetVideoFec 1 1"},
    {CALL_D_CFG_DATA_DATARATE, "MprocSetVideoDataRate ... 1"},
    {CALL_D_CFG_DATA_HDACCELERATE, "MprocSetVideoHDAccelerate ... 1"},
    {CALL_D_CFG_DATA_KEYFRAMEINTERVAL, "MprocSetVideoKeyFrameInterval 0 1"},
    {CALL_D_CFG_DATA_ARS, "MprocSetVideoARS ... 1"},
    {CALL_D_CFG_DATA_PORT_RANGE, "MprocSetVideoRTPPortRange 11000 11019 1"},
    {CALL_D_CFG_DATA_CAPTURE_FUNC, "MprocSetDataFunc ..."},
    {CALL_D_CFG_DATA_NETLOSSRATE, "MprocSetVideoNetLossRate 0 1"},
    {CALL_D_CFG_DATA_SEC_VERSION, "SIP_SetAuxSecVersion 1 0 0"},
    {CALL_D_CFG_DATA_ARQ_LATENCY, "MprocSetArqLatency 1 1"},
    {CALL_D_CFG_BFCP_PARAM, "SIP_SetBfcpCfg 0 ..."},
    {CALL_D_CFG_BFCP_PORT_RANGE, "SIP_SetBfcpCfg 0 ..."},
    {CALL_D_CFG_MEDIA_ENABLE_BFCP, "SIP_SetBfcpCfg 0 ...; SIP_SetBfcpLocalAddr 0 ..."},
    {CALL_D_CFG_MEDIA_MOS_TIME, "CallBasicSetMOSTime 0"},
    {CALL_D_CFG_MEDIA_SETQOS_INFO, "CallBasicSetQosInfo 0"},
    {CALL_D_CFG_SIP_TRUST_IP_LIST, "SIP_SetIPWhiteList ... 1"},
    {CALL_D_CFG_CALLCTRL_CIPHERLIST, "use_ciphers ... 1; SIP_setSipCipherList ... 1"},
    {CALL_D_CFG_MEDIA_CRYPTOSUITE,
     "SIP_ChanResetAllEncrptSuite; SIP_SetSrtpEncryptSuite 0 1; SIP_SetSrtpEncryptSuite 1 1; "
     "SIP_SetSrtpEncryptSuite 2 1; SIP_SetSrtpEncryptSuite 0 1"},
};

// These are part of the line that the SIP stack registers and calls with.
const std::set<uint32_t> line_settings = {CALL_D_CFG_SERVER_REG_PRIMARY,
                                          CALL_D_CFG_SERVER_REG_BACKUP1,
                                          CALL_D_CFG_SERVER_REG_BACKUP2,
                                          CALL_D_CFG_SERVER_REG_BACKUP3,
                                          CALL_D_CFG_SERVER_REG_LOCAL,
                                          CALL_D_CFG_SERVER_PROXY_PRIMARY,
                                          CALL_D_CFG_SERVER_PROXY_BACKUP1,
                                          CALL_D_CFG_SERVER_PROXY_BACKUP2,
                                          CALL_D_CFG_SERVER_PROXY_BACKUP3,
                                          CALL_D_CFG_SERVER_PROXY_LOCAL,
                                          CALL_D_CFG_SERVER_DRELM_PRIMARY,
                                          CALL_D_CFG_SERVER_DRELM_BACKUP,
                                          CALL_D_CFG_SIP_REGIST_TIMEOUT,
                                          CALL_D_CFG_SIP_REREGISTER_TIMEOUT,
                                          CALL_D_CFG_SIP_SWITCHCALL_TIMEOUT,
                                          CALL_D_CFG_SIP_REJECT_TYPE,
                                          CALL_D_CFG_SIP_SUPPORT_100REL,
                                          CALL_D_CFG_SIP_ENABLE_REG_SUB,
                                          CALL_D_CFG_SIP_T1,
                                          CALL_D_CFG_SIP_T2,
                                          CALL_D_CFG_SIP_REQUIRE_100REL,
                                          CALL_D_CFG_SIP_ALLOWMESSAGE,
                                          CALL_D_CFG_SIP_ALLOWPRACK,
                                          CALL_D_CFG_SIP_ALLOWUPDATE,
                                          CALL_D_CFG_SIP_ALLOWSUBSCRIBE,
                                          CALL_D_CFG_SIP_ALLOWINFO,
                                          CALL_D_CFG_SIP_ALLOWREFER,
                                          CALL_D_CFG_SIP_ALLOWNOTIFY,
                                          CALL_D_CFG_SIP_URI_SCHEME,
                                          CALL_D_CFG_SIP_PAI_PRIORITY,
                                          CALL_D_CFG_SIP_USER_TYPE,
                                          CALL_D_CFG_SIP_TLS_NOSTANDARD,
                                          CALL_D_CFG_SIP_P_EARLY_MEDIA,
                                          CALL_D_CFG_ACCOUNT_AUTH_SIP};

// A reader of these gets zeroes,
const std::set<uint32_t> hidden = {CALL_D_CFG_NET_NETADDRESS,
                                   CALL_D_CFG_ACCOUNT_CONFPWD,
                                   CALL_D_CFG_POLICY,
                                   CALL_D_CFG_DND_MODE,
                                   CALL_D_CFG_CONF_ENABLE_INTERCONF,
                                   CALL_D_CFG_MEDIA_CRYPTOSUITE,
                                   CALL_D_CFG_MEDIA_WND_PARAM,
                                   CALL_D_CFG_VIDEOSESSION_PREVIEWTYPE,
                                   CALL_D_CFG_MEDIA_SPORADIC_ANTIPKT,
                                   CALL_D_CFG_MEDIA_FORCE_IDR_INFO,
                                   CALL_D_CFG_MEDIA_SDP_CT,
                                   CALL_D_CFG_MEDIA_IFRAME_METHOD,
                                   CALL_D_CFG_MEDIA_FLUID_CONTROL,
                                   CALL_D_CFG_AUDIO_CODEC,
                                   CALL_D_CFG_AUDIO_BAND_LIMIT,
                                   CALL_D_CFG_VIDEO_CODEC,
                                   CALL_D_CFG_VIDEO_PARAM_TABLE,
                                   CALL_D_CFG_VIDEO_H264_QUALITY_LEVEL,
                                   CALL_D_CFG_VIDEO_FOLLOW_FLASH,
                                   CALL_D_CFG_VIDEO_20_FRAME_POLICY,
                                   CALL_D_CFG_VIDEO_CT_LEVEL_TABLE,
                                   CALL_D_CFG_VIDEO_CAP_ROTATE_CTRL_MODE,
                                   CALL_D_CFG_VIDEO_SEC_VERSION,
                                   CALL_D_CFG_VIDEO_H264_PT,
                                   CALL_D_CFG_VIDEO_H263CLARITY_FLUENCY_ENABLE,
                                   CALL_D_CFG_VIDEO_RESOLUTION_TABLE,
                                   CALL_D_CFG_VIDEO_RESOLUTION_RANGE_SHIFT,
                                   CALL_D_CFG_DATA_CODEC,
                                   CALL_D_CFG_DATA_H264_QUALITY_LEVEL,
                                   CALL_D_CFG_DATA_PARAM_TABLE,
                                   CALL_D_CFG_DATA_RESOLUTION_TABLE,
                                   CALL_D_CFG_MEDIA_ENABLE_BFCP,
                                   CALL_D_CFG_MEDIA_SETQOS_INFO};

// and of these an error.
const std::map<uint32_t, uint32_t> unreadable = {{CALL_D_CFG_SERVER_REGING_SERVER, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_SIP_SESSIONTIMER_LENIENT, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_SIP_STRICT_CHECK_CSEQ, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_SIP_TLS_SERVERCERTPATH, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_SIP_TLS_SERVER_KEYCERTPATH, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_SIP_TLS_ANONYMOUS_ENABLE, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_SIP_TLS_SERVER_KEYFILEPSW, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_SIP_SESSION_UPDATEMODE, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_SIP_REFER_AUDVIE_MODE, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_SIP_RTP_REDIRECTION, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_SIP_REFER_AUTO_BYE, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_SIP_MEDIA_COMPARE_MODE, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_SIP_IPCALL_TRANS_SERVER, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_SIP_TRUST_IP_LIST, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_SIP_OUT_OF_DIALOG_INFO_CODE, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_H323_VIDEO_FAST_START, 1},
                                                 {CALL_D_CFG_H323_AUX_TOKEN_MODE, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_H323_SET_BAND_WIDTH_FOR_RMX, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_SIPGLOBAL_CONTENT_TYPE, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_CALLCTRL_CIPHERLIST, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_CONF_ZTE_M900, CALL_E_ERR_PARAM_ERROR},
                                                 {CALL_D_CFG_MEDIA_SDP_ENABLE_RTCP_IDR_FIR, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_MEDIA_SDP_ENABLE_RTCP_IDR_PLI, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_MEDIA_MULTISLICE_PARAM_TABLE, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_MEDIA_MULTISLICE_MODE, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_MEDIA_LOOSE_IP_NEGO, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_MEDIA_BW_CALC_POLICY, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_MEDIA_SCREEN_SIZE, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_AUDIO_NETLOSSRATE, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_AUDIO_NETATE, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_AUDIO_JITTER_BUF, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_AUDIO_OPENSLES_MODE, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_AUDIO_NETATE_REDPT_SWITCH, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_VIDEO_H263_CAP, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_VIDEO_SVC_ARQ, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_VIDEO_FEC_RATE, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_VIDEO_BANDWIDTH_DOWN_TABLE, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_VIDEO_BANDWIDTH_UP_TABLE, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_DATA_H263_CAP, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_DATA_FOLLOW_FLASH, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_DATA_CLARITY_FLUENCY_ENABLE, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_MEDIA_ENABLE_DATA, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_DATA_SEC_VERSION, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_DATA_H264_PT, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_DATA_FORMAT_UPGRADE, CALL_E_ERR_CONFIG_ERROR},
                                                 {CALL_D_CFG_DATA_H263CLARITY_FLUENCY_ENABLE, CALL_E_ERR_CONFIG_ERROR}};

template <typename T>
Bytes packed(const CALL_S_CFG_ITEM& item, const T& value) {
    return pack_setting(item, &value);
}

Bytes packed_text(const CALL_S_CFG_ITEM& item, const char* text) { return pack_setting(item, text); }

// Something else than the start value.
Bytes sample(const CALL_S_CFG_ITEM& item) {
    constexpr CALL_S_CFG_VIDEO_PARAM param = {512, 768, 432, 30, 768};
    constexpr CALL_S_CFG_RESOLUTION resolution = {512, 768, 432, 25, 10, 600, 192};
    constexpr CALL_S_CFG_H264_QUALITY quality = {"H264", 106, 66, 1, 0, 1, 1};
    constexpr CALL_S_CFG_CT_LEVEL ct_level = {512, 31, 108000, 3600, 14000};
    constexpr CALL_S_CFG_MULTISLICE_ROW slice = {0, "product", "version", 1};
    constexpr uint32_t cipher = 0x1301;
    switch (item.id) {
        case CALL_D_CFG_AUDIO_CODEC:
            return packed_text(item, "8,0,18");
        case CALL_D_CFG_AUDIO_PORT_RANGE:
        case CALL_D_CFG_VIDEO_PORT_RANGE:
        case CALL_D_CFG_DATA_PORT_RANGE:
            return packed(item, CALL_S_CFG_PORT_RANGE{11000, 11019});
        case CALL_D_CFG_VIDEO_CODEC:
        case CALL_D_CFG_DATA_CODEC:
            return packed_text(item, "106,34");
        case CALL_D_CFG_MEDIA_CRYPTOSUITE:
            return packed_text(item, "1,2,3,4");
        case CALL_D_CFG_SIP_TLS_VERSION:
            return packed(item, 4U);
        case CALL_D_CFG_SIP_TLS_SERVER_VERSION:
            return packed(item, 4U);
        case CALL_D_CFG_SIP_TRUST_IP_LIST:
            return packed(item, CALL_S_CFG_TRUST_LIST{{{"127.0.0.7", 5060, 0}}, 1});
        case CALL_D_CFG_CALLCTRL_CIPHERLIST:
            return packed(item, CALL_S_CFG_CIPHER_LIST{0, 1, &cipher});
        case CALL_D_CFG_AUDIO_BAND_LIMIT:
            return packed(item, CALL_S_AUDIO_BAND_LIMIT{64, "18", 128, "8"});
        case CALL_D_CFG_AUDIO_ENABLE:
            return packed(item, CALL_S_CFG_AUDIO_CODECS{{0, 0, 0, 0, 0, 0, 1, 1}});
        case CALL_D_CFG_MEDIA_RECORDFILE_INFO:
            return packed(item, CALL_S_CFG_RECORD_FILE{1, 200, 16000, 64, "PCMA"});
        case CALL_D_CFG_VIDEO_SVC_CAP:
            return packed(item, CALL_S_CFG_SVC_CAP{110, 0, 32, 2, 5});
        case CALL_D_CFG_BFCP_TLS_PARAMS:
            return packed(item,
                          CALL_S_CFG_BFCP_TLS{1, 4, 2, "root", "cert", "key", "secret", "own", "own key", "other"});
        case CALL_D_CFG_MEDIA_MULTISLICE_PARAM_TABLE:
            return packed(item, CALL_S_CFG_MULTISLICE_TABLE{&slice, 1});
        case CALL_D_CFG_VIDEO_CT_LEVEL_TABLE:
            return packed(item, CALL_S_CFG_CT_LEVEL_TABLE{1, &ct_level});
        case CALL_D_CFG_VIDEO_PARAM_TABLE:
        case CALL_D_CFG_DATA_PARAM_TABLE:
            return packed(item, CALL_S_CFG_VIDEO_PARAM_TABLE{&param, 1, 0, 0, 66});
        case CALL_D_CFG_VIDEO_BANDWIDTH_DOWN_TABLE:
        case CALL_D_CFG_VIDEO_BANDWIDTH_UP_TABLE:
            return packed(item, CALL_S_CFG_SPEED_TABLE{&param, 1, 100, 1});
        case CALL_D_CFG_VIDEO_RESOLUTION_TABLE:
        case CALL_D_CFG_DATA_RESOLUTION_TABLE:
            return packed(item, CALL_S_CFG_RESOLUTION_TABLE{1, &resolution});
        case CALL_D_CFG_VIDEO_H264_QUALITY_LEVEL:
        case CALL_D_CFG_DATA_H264_QUALITY_LEVEL:
            return packed(item, CALL_S_CFG_H264_QUALITY_TABLE{1, &quality});
        default:
            break;
    }
    if (item.kind() == SettingKind::text) return packed_text(item, "text");

    Bytes value(item.size ? item.size : sizeof(uint32_t));
    CallConfigGetVal(item.id, value.data(), static_cast<uint32_t>(value.size()));
    uint32_t number = 0;
    if (item.size == 0) std::memcpy(&number, value.data(), sizeof(number));
    std::ranges::fill(value, std::byte{0});
    number = item.kind() == SettingKind::toggle                                   ? !number
             : item.size || (number == item.lowest && item.highest > item.lowest) ? item.lowest + 1
                                                                                  : item.lowest;
    std::memcpy(value.data(), &number, std::min(value.size(), sizeof(number)));
    return value;
}

std::string effect_of(uint32_t id) {
    if (line_settings.contains(id)) return "CallAccountSetAllSipInfo 0 0";
    const auto found = effects.find(id);
    return found == effects.end() ? "" : found->second;
}

uint32_t result_of_setting(uint32_t id) {
    if (id == CALL_D_CFG_SERVER_REGING_SERVER) return CALL_E_ERR_PARAM_ERROR;
    if (id == CALL_D_CFG_AUDIO_NETLOSSRATE) return CALL_E_ERR_CONFIG_ERROR;
    return 0;
}

bool is_float(uint32_t id) { return id == CALL_D_CFG_VIDEO_NETLOSSRATE || id == CALL_D_CFG_DATA_NETLOSSRATE; }

TEST(Settings, AreStoredReadBackAndApplied) {
    ASSERT_EQ(setting_items().size(), 356U);
    ACallConfigInit();
    for (const CALL_S_CFG_ITEM& item : setting_items()) {
        SCOPED_TRACE(item.name);
        Bytes value = sample(item);
        test::heard();
        EXPECT_EQ(set_packed_setting(item.id, value), result_of_setting(item.id));
        EXPECT_EQ(test::heard(), effect_of(item.id));

        Bytes read(item.size ? item.size : 256);
        const uint32_t result = CallConfigGetVal(item.id, read.data(), static_cast<uint32_t>(read.size()));
        const auto refused = unreadable.find(item.id);
        EXPECT_EQ(result, refused == unreadable.end() ? 0 : refused->second);
        if (result != 0) continue;

        value.resize(read.size());
        if (is_float(item.id)) {
            uint32_t number;
            std::memcpy(&number, value.data(), sizeof(number));
            const auto expected = static_cast<float>(number);
            std::memcpy(value.data(), &expected, sizeof(expected));
        }
        if (hidden.contains(item.id)) std::ranges::fill(value, std::byte{0});
        EXPECT_EQ(read, value);
    }
}

}  // namespace
}  // namespace zan
