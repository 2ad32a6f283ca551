#include "service/callback_registration.h"

#include "accounts/account_events.h"
#include "adapters/protocol/callback_table.h"
#include "adapters/protocol/local_network.h"
#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_media.h"
#include "calls/call_notices.h"
#include "calls/changes/modify_call.h"
#include "calls/conference/endpoint_call_state.h"
#include "calls/far_end.h"
#include "calls/feature_codes/ipt_call_reactions.h"
#include "calls/notices/system_notices.h"
#include "calls/pickup_and_park/ring_tips.h"
#include "common/calls_of_account.h"
#include "config/config_readers.h"
#include "config/joint_info.h"
#include "service/message_router.h"
#include "service_rights/server_notices.h"
#include "settings/network_changes.h"

namespace zan {

namespace {

uint32_t apply_user_agent(uint32_t account) {
    char text[sizeof(PhoneEnvironment::user_agent)] = {};
    CallConfigGetUserAgent(account, text, sizeof(text));
    return PA_SetUserAgent(text);
}

// What has no row concerns conferences on a server, paired telephones or H.323: it is logged and refused.
constexpr PaCallbackTable listeners = {
    .FnPaRegisterResultNotification = CallAccountOnRegisterResult,
    .FnPaUnregisterResultNotification = CallAccountOnDeregisterResult,
    .FnPaRegSerChangedNotification = CallAccountOnRegSerChanged,
    .FnPaSipRegUnSupportedConevne = CallAccountOnRegConevne,
    .FnPaRemoteConnectionNotification = CallBasicOnIncommingCall,
    .FnPaRemoteRingNotification = CallBasicOnRingbackCall,
    .FnPaRemoteRedirectNotification = [](uint32_t call,
                                         const char* target) { return CallBasicOnRedirectCall(call, target); },
    .FnPaConnectionCompleteNotification = CallBasicOnConnectedCall,
    .FnPaConnectionOverNotification = CallBasicCallEndedInd,
    .FnPaModifyResultNotification = CallBasicOnModifyCallResult,
    .FnPaModifyCancelNotification = CallBasicOnModifyCancel,
    .FnPaTransferResultNotification = CallBasicOnTransferCallResult,
    .FnPaRecvReferSucRspNotification = CallBasicOnTransferRecvSucRsp,
    .FnPaConnectionBeReplacedNotification = CallBasicOnBeReplacedCall,
    .FnPaConnectionReplacedNotification = CallBasicOnReplacedCall,
    .FnPaRemoteTransferRequest = CallBasicOnTransferCallRequest,
    .FnPaRemoteModifyRequest = CallBasicOnModifyCallReq,
    .FnPaConnectionAcceptRmtCtrl = CallBasicOnConnectedRmtCtrl,
    .FnPaConnectionPinCodeNotification = CallBasicOnPinCodeCall,
    .FnPaPinCodeResultNotification = CallBasicOnPinCodeResult,
    .FnPaCallTypeNotification = CallBasicNotifyUIModifyCallType,
    .FnPaRecordResultNotification = CallBasicOnRecordResult,
    .FnPaACBCallRequest = CallBasicOnACBCallRequest,
    .FnPaACBCallTimeout = CallBasicOnACBCallTimeout,
    .FnPaCallParkInvalid = CallBasicOnCallParkInvalid,
    .FnPaOnlineStateNotify = CallPresenceOnlineStatusNotify,
    .FnPaNetAddrNotify = CallSubNetAddressNotify,
    .FnPaAccessNumNotify = CallSubAccessNumNotify,
    .FnPaVmrInfoNotify = CallSubVmrInfoNotify,
    .FnPaConfListInfoNotify = CallSubConfListInfoNotify,
    .FnPaUnsubCorpDir = CallUnsubCorpDir,
    .FnPaNoWarnNotify = CallSubCorpDir,
    .FnPaForceUnregInfo = CallInfoForceUnregNotify,
    .FnPaNotifyAuthType = CallAccountOnNotifyAuthType,
    .FnPaSimpleMessageSummaryNotification = CallServiceOnWMINotify,
    .FnPaServiceRightsResultNotification = on_feature_events_subscribed,
    .FnPaUaProfileResultNotification = on_user_profile_subscribed,
    .FnPaServiceRightsNotification = on_feature_event,
    .FnPaUaProfileNotification = on_user_profile,
    .FnPaServiceRightsMessageNotification = on_rights_message,
    .FnPaCheckSyncNotifycation = CallBasicNotifyCheckSync,
    .FnPaCallCompletionNotification = CallAccountCallCompletionNotify,
    .FnPaReLoginMessageNotification = CallAccountOnReLoginMessage,
    .FnPaServerCheckOkNotification = CallServiceOnServerLinkOk,
    .FnPaRecordInfoNotifycation = CallServiceRecordInfoNotification,
    .FnPaIsPcJointStarted = CallConfigIsPCJoint,
    .FnPaOpenChannelRequest = CallBasicOnOpenChannel,
    .FnPaCloseChannelRequest = CallBasicOnCloseChannel,
    .FnPaAutoOpenAuxChannel = CallBasicOnAutoOpenAuxChannel,
    .FnPaCallInfoSubscribeResultNotification = CallAccountOnSCAStateSubResult,
    .FnPaCallInfoUnSubscribeResultNotification = CallAccountOnSCAStateUnSubResult,
    .FnPaLineSeizeSubscribeResultNotification = CallAccoutOnLineSeizeSubResult,
    .FnPaLineSeizeUnSubscribeResultNotification = CallAccoutOnLineSeizeUnSubResult,
    .FnPaLineSeizeNotify = CallAccoutOnLineSeizeNotify,
    .FnPaSCAStateNotify = CallAccoutOnSCAStateNotify,
    .FnPaPickupMessageNotification = CallBasicOnGroupRing,
    .FnPaTurnCallNotify = CallBasicOnTurnCallNotify,
    .FnPaVoiceMailSubscribeResultNotification = CallAccountOnVoiceMailSubResult,
    .FnPaBlfSubscribeResultNotification = CallAccountOnBlfSubResult,
    .FnPaRlsSubscribeResultNotification = CallAccountOnRlsSubResult,
    .FnPaOnlineSubscribeResultNotification = CallAccountOnOnlineSubResult,
    .FnPaCorpDirSubscribeResultNotification = CallAccountOnCorpDirSubResult,
    .FnPaCallCompletionSubscribeResultNotification = CallAccountOnCallCompletionSubResult,
    .FnPaImsFowardNotification = CallBasicOnBeForwarded,
    .FnPaLogOutNotification = CallAccountLogOutNotify,
    .FnPaServiceSuccNotification = CallServiceSpecialCallSucc,
    .FnPaIMSNotification = CallBasicOnSaveImsResult,
    .FnPaIMSDisasterRecovryReReg = CallAccountIMSDisasterRecovryReReg,
    .FnPaUMMsgNotification = CallServiceUMMsgNotify,
    .FnPaDia183BusyNotification = CallServiceOn183Busy,
    .FnPaDiaPickUpRemoteInfoNotification = CallServiceOnPickUpRemoteInfo,
    .FnPaGetNetCfg = [] { return uint32_t{0}; },
    .FnPaSetCancelReason = CallBasicSetCancelNoLog,
    .FnPaUpdateRemoteInfoNotification = CallBasicOnUpdateRemoteInfo,
    .FnPaAccountIsIdle = CallBaiscAccountIsIdle,
    .FnPaSendMsgToSelf = CallMainSendMsgToSelf,
    .FnPaOnSocketRecvFailProc = CallMainOnSocketRecvFail,
    .FnPaOnSipPortChange = CallMainOnSipPortChange,
    .FnPaOnLogicChanOpened = CallBasicOnLogicChanOpened,
    .FnPaOnLogicChanClosed = CallBasicOnLogicChanClosed,
    .FnPaOnLogicChanUpdated = CallBasicOnLogicChanUpdated,
    .FnPaOnLogicChanCryptoUpdated = CallBasicOnCryptoUpdated,
    .FnPaCapCmpResult = CallBasicOnCapCmpResult,
    .FnPaChanRXParamsInd = CallBasicOnChanRxParamInd,
    .FnPaMediaIdrReq = CallBasicOnRecvIdrReq,
    .FnPaAntiLossCapNotify = CallBasicOnAntilossCapNotify,
    .FnPaOnHeadImgUpdateNotify = CallBasicOnHeadImgUpdateNotify,
    .FnPaOnGetRegCallCompletion = CallAccountGetRegCallCompletion,
    .FnPaOnACBFullNumberNotify = CallAccountACBFullNumberNotify,
    .FnPaOnGetLogPrintMode = CallConfigGetLogPrintMode,
    .FnPaCheckMediaChanParamsChange = CallBasicCheckMediaChanParamsChange,
    .FnPaGetAccountIsDeregDisconnect = CallConfigGetDeRegDisconnectTLS,
    .FnPaGetContactWithBrimletSymbol = CallConfigGetContactWithBrimletSymbol,
    .FnPaGetIsSupportMutiUser = CallConfigIsMutiUsed,
    .FnPaReCfgUserAgent = apply_user_agent,
    .FnPaOnAltGKNotify = CallAccountOnAltGKNotify,
    .FnPaOnAutoGkNotify = CallAccountOnAutoGkNotify,
    .FnPaOnFlowCtrlReqNotify = CallBasicOnFlowCtrlReqNotify,
    .FnPaOnFlowCtrlIndNotify = CallBasicOnFlowCtrlIndNotify,
    .FnPaOnVideoFreezeReqNotify = CallBasicOnVideoFreezeReqNotify,
    .FnPaOnDtmfNotify = CallBasicOnDtmfNotify,
    .FnPaOnH263MultiPicNotify = CallBasicOnH263MultiPicNotify,
    .FnPaOnConfctrlPwdNodity = CallBasicOnConfctrlPwdNodity,
    .FnPaOnLocMTNotify = CallBasicOnLocMTNotify,
    .FnPaOnRemIpNotify = CallBasicOnRemIpNotify,
    .FnPaOnAccountInfo = CallBasicOnAccountInfo,
    .FnPaOnSiteCallInd = CallBasicOnSiteCallInd,
    .FnPaOnFollowRefreshInd = CallBasicOnFollowRefreshInd,
    .FnPaOnFollowRefreshReq = CallBasicOnFollowRefreshReq,
    .FnPaOnBackupInd = CallBasicOnBackupInd,
    .FnPaOnChanActive = CallBasicOnChanActive,
    .FnPaOnNullTcsNotify = CallBasicOnNullTcsNotify,
    .FnPaOnRemProductInfo = CallBasicOnRemProductInfo,
    .FnPaOnRemMSDStatusValue = CallBasicOnRemMSDStatusValue,
    .FnPaOnReportMultiPoint = CallServiceOnReportMultiPoint,
    .FnPaOnSetMultiplexMode = CallBasicOnSetMultiplexMode,
    .FnPaOnSetKeepAliveParamOfH460Client = CallBasicSetKeepAliveParamOfH460Client,
    .FnPaOnSetReceiveMultiplexModeOfSendRtpEntry = CallBasicSetReceiveMultiplexModeOfSendRtpEntry,
    .FnPaOnGetRecvEntryPort = CallBasicGetRTPRecvPort,
    .FnPaOnGetSendEntryLocalPort = CallBasicGetRTCPSendPort,
    .FnPaOnSetH460Type = CallBasicSetH460Type,
    .FnPaOnGetPasswordInfo = CallAccountGetPasswordInfo,
    .FnPaOnGetAccountPaswdType = CallAccountGetPaswdType,
    .FnPaOnGetMediaCapConfig = CallConfigGetSipMediaCapCfg,
    .FnPaOnDialogInfo = CallBasicOnDialogInfo,
};

}  // namespace

void CallMainRegPaCallBack() { PA_RegCallbacks(&listeners); }

}  // namespace zan
