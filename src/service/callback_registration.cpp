#include "service/callback_registration.h"

#include "accounts/account_events.h"
#include "adapters/protocol/callback_table.h"
#include "adapters/protocol/local_network.h"
#include "adapters/protocol/protocol_adapter.h"
#include "calls/changes/modify_call.h"
#include "calls/conference/endpoint_call_state.h"
#include "calls/far_end.h"
#include "calls/feature_codes/ipt_call_reactions.h"
#include "calls/find_call.h"
#include "calls/media/agreed_channels.h"
#include "calls/media/engine.h"
#include "calls/media/negotiation.h"
#include "calls/media/picture_requests.h"
#include "calls/media/session.h"
#include "calls/notices/system_notices.h"
#include "calls/pickup_and_park/ring_tips.h"
#include "common/calls_of_account.h"
#include "config/config_readers.h"
#include "config/joint_info.h"
#include "service/message_router.h"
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
    .FnPaRemoteRingNotification = for_call<CallBasicOnRingbackCall>,
    .FnPaRemoteRedirectNotification =
        [](uint32_t call, const char* target) { return for_call<CallBasicOnRedirectCall>(call, target); },
    .FnPaConnectionCompleteNotification = for_call<CallBasicOnConnectedCall>,
    .FnPaConnectionOverNotification = CallBasicCallEndedInd,
    .FnPaModifyResultNotification = for_call<CallBasicOnModifyCallResult>,
    .FnPaModifyCancelNotification = for_call<CallBasicOnModifyCancel>,
    .FnPaTransferResultNotification = for_call<CallBasicOnTransferCallResult>,
    .FnPaRecvReferSucRspNotification = for_call<CallBasicOnTransferRecvSucRsp>,
    .FnPaConnectionBeReplacedNotification = for_call<CallBasicOnBeReplacedCall>,
    .FnPaConnectionReplacedNotification = for_call<CallBasicOnReplacedCall>,
    .FnPaRemoteTransferRequest = for_call<CallBasicOnTransferCallRequest>,
    .FnPaRemoteModifyRequest = for_call<CallBasicOnModifyCallReq>,
    .FnPaConnectionAcceptRmtCtrl = for_call<CallBasicOnConnectedRmtCtrl>,
    .FnPaConnectionPinCodeNotification = CallBasicOnPinCodeCall,
    .FnPaPinCodeResultNotification = CallBasicOnPinCodeResult,
    .FnPaCallTypeNotification = for_call<CallBasicNotifyUIModifyCallType>,
    .FnPaRecordResultNotification = for_call<CallBasicOnRecordResult>,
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
    .FnPaCheckSyncNotifycation = CallBasicNotifyCheckSync,
    .FnPaCallCompletionNotification = CallAccountCallCompletionNotify,
    .FnPaReLoginMessageNotification = CallAccountOnReLoginMessage,
    .FnPaServerCheckOkNotification = CallServiceOnServerLinkOk,
    .FnPaRecordInfoNotifycation = CallServiceRecordInfoNotification,
    .FnPaIsPcJointStarted = CallConfigIsPCJoint,
    .FnPaOpenChannelRequest = for_call<CallBasicOnOpenChannel>,
    .FnPaCloseChannelRequest = for_call<CallBasicOnCloseChannel>,
    .FnPaAutoOpenAuxChannel = for_call<CallBasicOnAutoOpenAuxChannel>,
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
    .FnPaServiceSuccNotification = for_call<CallServiceSpecialCallSucc>,
    .FnPaIMSNotification = for_call<CallBasicOnSaveImsResult>,
    .FnPaIMSDisasterRecovryReReg = CallAccountIMSDisasterRecovryReReg,
    .FnPaUMMsgNotification = CallServiceUMMsgNotify,
    .FnPaDia183BusyNotification = CallServiceOn183Busy,
    .FnPaDiaPickUpRemoteInfoNotification = for_call<CallServiceOnPickUpRemoteInfo>,
    .FnPaGetNetCfg = [] { return uint32_t{0}; },
    .FnPaSetCancelReason = for_call<CallBasicSetCancelNoLog>,
    .FnPaUpdateRemoteInfoNotification = for_call<CallBasicOnUpdateRemoteInfo>,
    .FnPaAccountIsIdle = CallBaiscAccountIsIdle,
    .FnPaSendMsgToSelf = CallMainSendMsgToSelf,
    .FnPaOnSocketRecvFailProc = CallMainOnSocketRecvFail,
    .FnPaOnSipPortChange = CallMainOnSipPortChange,
    .FnPaOnLogicChanOpened = for_call<CallBasicOnLogicChanOpened>,
    .FnPaOnLogicChanClosed = for_call<CallBasicOnLogicChanClosed>,
    .FnPaOnLogicChanUpdated = for_call<CallBasicOnLogicChanUpdated>,
    .FnPaOnLogicChanCryptoUpdated = for_call<CallBasicOnCryptoUpdated>,
    .FnPaCapCmpResult = for_call<CallBasicOnCapCmpResult>,
    .FnPaChanRXParamsInd = for_call<CallBasicOnChanRxParamInd>,
    .FnPaMediaIdrReq = for_call<CallBasicOnRecvIdrReq>,
    .FnPaAntiLossCapNotify = for_call<CallBasicOnAntilossCapNotify>,
    .FnPaOnHeadImgUpdateNotify = CallBasicOnHeadImgUpdateNotify,
    .FnPaOnGetRegCallCompletion = CallAccountGetRegCallCompletion,
    .FnPaOnACBFullNumberNotify = CallAccountACBFullNumberNotify,
    .FnPaOnGetLogPrintMode = CallConfigGetLogPrintMode,
    .FnPaCheckMediaChanParamsChange = for_call<CallBasicCheckMediaChanParamsChange>,
    .FnPaGetAccountIsDeregDisconnect = CallConfigGetDeRegDisconnectTLS,
    .FnPaGetContactWithBrimletSymbol = CallConfigGetContactWithBrimletSymbol,
    .FnPaGetIsSupportMutiUser = CallConfigIsMutiUsed,
    .FnPaReCfgUserAgent = apply_user_agent,
    .FnPaOnAltGKNotify = CallAccountOnAltGKNotify,
    .FnPaOnAutoGkNotify = CallAccountOnAutoGkNotify,
    .FnPaOnFlowCtrlReqNotify = CallBasicOnFlowCtrlReqNotify,
    .FnPaOnFlowCtrlIndNotify = CallBasicOnFlowCtrlIndNotify,
    .FnPaOnVideoFreezeReqNotify = for_call<CallBasicOnVideoFreezeReqNotify>,
    .FnPaOnDtmfNotify = CallBasicOnDtmfNotify,
    .FnPaOnH263MultiPicNotify = CallBasicOnH263MultiPicNotify,
    .FnPaOnConfctrlPwdNodity = CallBasicOnConfctrlPwdNodity,
    .FnPaOnLocMTNotify = for_call<CallBasicOnLocMTNotify>,
    .FnPaOnRemIpNotify = CallBasicOnRemIpNotify,
    .FnPaOnAccountInfo = CallBasicOnAccountInfo,
    .FnPaOnSiteCallInd = CallBasicOnSiteCallInd,
    .FnPaOnFollowRefreshInd = CallBasicOnFollowRefreshInd,
    .FnPaOnFollowRefreshReq = CallBasicOnFollowRefreshReq,
    .FnPaOnBackupInd = CallBasicOnBackupInd,
    .FnPaOnChanActive = CallBasicOnChanActive,
    .FnPaOnNullTcsNotify = CallBasicOnNullTcsNotify,
    .FnPaOnRemProductInfo = for_call<CallBasicOnRemProductInfo>,
    .FnPaOnRemMSDStatusValue = CallBasicOnRemMSDStatusValue,
    .FnPaOnReportMultiPoint = for_call<CallServiceOnReportMultiPoint>,
    .FnPaOnSetMultiplexMode = CallBasicOnSetMultiplexMode,
    .FnPaOnSetKeepAliveParamOfH460Client = CallBasicSetKeepAliveParamOfH460Client,
    .FnPaOnSetReceiveMultiplexModeOfSendRtpEntry = CallBasicSetReceiveMultiplexModeOfSendRtpEntry,
    .FnPaOnGetRecvEntryPort = for_call<CallBasicGetRTPRecvPort>,
    .FnPaOnGetSendEntryLocalPort = for_call<CallBasicGetRTCPSendPort>,
    .FnPaOnSetH460Type = CallBasicSetH460Type,
    .FnPaOnGetPasswordInfo = CallAccountGetPasswordInfo,
    .FnPaOnGetAccountPaswdType = CallAccountGetPaswdType,
    .FnPaOnGetMediaCapConfig = CallConfigGetSipMediaCapCfg,
    .FnPaOnDialogInfo = for_call<CallBasicOnDialogInfo>,
};

}  // namespace

void CallMainRegPaCallBack() { PA_RegCallbacks(&listeners); }

}  // namespace zan
