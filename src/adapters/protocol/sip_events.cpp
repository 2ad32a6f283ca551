#include "adapters/protocol/sip_events.h"

#include <memory>

#include "adapters/protocol/callback_table.h"
#include "adapters/protocol/sip_conversions.h"
#include "platform/crypto/http_digest.h"

namespace zan {

namespace {

// Hands the stack's arguments on as they are.
template <auto SipSlot, auto Slot>
struct Forwarder;

template <typename... Arguments, uint32_t (*SipCallFnTable::*SipSlot)(Arguments...), auto Slot>
struct Forwarder<SipSlot, Slot> {
    static uint32_t run(Arguments... arguments) { return raise<Slot>(arguments...); }
};

// ---- Events that call control hears in another form

uint32_t register_result(uint32_t account, uint32_t status, const char* text) {
    return raise<&PaCallbackTable::FnPaRegisterResultNotification>(account, protocol_sip, status, 0u, text);
}

uint32_t unregister_result(uint32_t account, uint32_t result) {
    return raise<&PaCallbackTable::FnPaUnregisterResultNotification>(account, protocol_sip, result, 0u);
}

uint32_t incoming_call(const SIP_S_CONNECTION_INFO* connection) {
    if (!connection) return 1;
    PA_S_CONNECTION_INFO info;
    incoming_from_sip(*connection, info);
    return raise<&PaCallbackTable::FnPaRemoteConnectionNotification>(&info);
}

uint32_t call_connected(uint32_t call, const SIP_S_CONNECTION_INFO* connection) {
    if (!connection) return 1;
    PA_S_CONNECTION_INFO info;
    connected_from_sip(*connection, info);
    return raise<&PaCallbackTable::FnPaConnectionCompleteNotification>(call, &info);
}

uint32_t call_over(uint32_t call, uint32_t status, uint32_t cause) {
    constexpr uint32_t unknown_site = 7;
    const PA_S_CALL_END_INFO end{status, 0, cause};
    return raise<&PaCallbackTable::FnPaConnectionOverNotification>(call, unknown_site, &end);
}

uint32_t modify_result(uint32_t call, uint32_t result, uint32_t own_request, const uint32_t* joined_ims_conference) {
    if (!joined_ims_conference) return 1;
    return raise<&PaCallbackTable::FnPaModifyResultNotification>(call, result, own_request, joined_ims_conference);
}

uint32_t transfer_request(uint32_t call, const SIP_S_TRANSFER_INFO* transfer) {
    const PA_S_TRANSFER_INFO request = transfer ? from_sip(*transfer) : PA_S_TRANSFER_INFO{};
    return raise<&PaCallbackTable::FnPaRemoteTransferRequest>(call, &request);
}

uint32_t net_addresses(uint32_t account, uint32_t count, const PA_S_NET_ADDRESS* addresses) {
    return raise<&PaCallbackTable::FnPaNetAddrNotify>(account, count, addresses, 0u);
}

// Access numbers, meeting rooms and conference lists look alike.
template <auto Slot, typename Record>
uint32_t account_record(uint32_t account, const Record* record) {
    return raise<Slot>(account, record, 0u);
}

uint32_t open_channels(uint32_t call) {
    const uint32_t result = raise<&PaCallbackTable::FnPaOpenChannelRequest>(call);
    const bool presents = pa_callbacks().FnPaAutoOpenAuxChannel;
    const uint32_t presentation = raise<&PaCallbackTable::FnPaAutoOpenAuxChannel>(call);
    return presents ? presentation : result;
}

uint32_t crypto_updated(uint32_t call, uint32_t media_type, uint32_t direction, const media::CryptoRecord* crypto) {
    return raise<&PaCallbackTable::FnPaOnLogicChanCryptoUpdated>(call, media_type, direction, 0u, crypto);
}

uint32_t receive_ports(uint32_t call, uint32_t media_type, SIP_S_IP_ADDR* address, uint16_t* rtp_port,
                       uint16_t* rtcp_port) {
    constexpr uint32_t both_directions = 2;
    return raise<&PaCallbackTable::FnPaOnGetRecvEntryPort>(call, media_type, both_directions, 0u, address, rtp_port,
                                                           rtcp_port);
}

uint32_t token_request(uint32_t call, uint32_t enable, uint32_t self_release, uint32_t priority) {
    constexpr uint8_t no_label = 0xFF;
    const PA_S_TOKEN_REQUEST token{no_label, no_label, self_release, priority};
    return raise<&PaCallbackTable::FnPaOnAuxTokenReqNotify>(call, enable, &token);
}

uint32_t password(uint32_t account, uint8_t* buffer, uint32_t* length) {
    return raise<&PaCallbackTable::FnPaOnGetPasswordInfo>(account, protocol_sip, buffer, length);
}

uint32_t password_type(uint32_t account, uint32_t* type) {
    return raise<&PaCallbackTable::FnPaOnGetAccountPaswdType>(account, protocol_sip, type);
}

SipCallFnTable all_events() {
    SipCallFnTable table;
    table.paSipRegisterResultNotification = register_result;
    table.paSipUnregisterResultNotification = unregister_result;
    table.paSipRemoteConnectionNotification = incoming_call;
    table.paSipConnectionCompleteNotification = call_connected;
    table.paSipConnectionOverNotification = call_over;
    table.paSipModifyResultNotification = modify_result;
    table.paSipRemoteTransferRequest = transfer_request;
    table.paSipNetAddrNotify = net_addresses;
    table.paSipAccessNumNotify = account_record<&PaCallbackTable::FnPaAccessNumNotify>;
    table.paSipVmrInfoNotify = account_record<&PaCallbackTable::FnPaVmrInfoNotify>;
    table.paSipConfListInfoNotify = account_record<&PaCallbackTable::FnPaConfListInfoNotify>;
    table.paSipOpenChannelRequest = open_channels;
    table.paSipOnLogicChanLogicChanUpdated = crypto_updated;
    table.paSipOnGetRecvRTPPort = receive_ports;
    table.paSipOnAuxTokenReqNotify = token_request;
    table.paSipOnGetPasswordInfo = password;
    table.paSipOnGetAccountPaswdType = password_type;
    table.DigestCalcHA1 = DigestCalcHA1;
    table.DigestCalcResponse = DigestCalcResponse;

#define FORWARD(sip_slot, slot) table.sip_slot = Forwarder<&SipCallFnTable::sip_slot, &PaCallbackTable::slot>::run
    FORWARD(paSipRegSerChangedNotification, FnPaRegSerChangedNotification);
    FORWARD(papfnSipRegUnSupportedConevne, FnPaSipRegUnSupportedConevne);
    FORWARD(paSipRemoteRingNotification, FnPaRemoteRingNotification);
    FORWARD(paSipRemoteRedirectNotification, FnPaRemoteRedirectNotification);
    FORWARD(paSipModifyCancelNotification, FnPaModifyCancelNotification);
    FORWARD(paSipTransferResultNotification, FnPaTransferResultNotification);
    FORWARD(paSipRecvReferSucRspNotification, FnPaRecvReferSucRspNotification);
    FORWARD(paSipConnectionBeReplacedNotification, FnPaConnectionBeReplacedNotification);
    FORWARD(paSipConnectionReplacedNotification, FnPaConnectionReplacedNotification);
    FORWARD(paSipRemoteModifyRequest, FnPaRemoteModifyRequest);
    FORWARD(paSipConnectionAcceptRmtCtrl, FnPaConnectionAcceptRmtCtrl);
    FORWARD(paSipConnectionPinCodeNotification, FnPaConnectionPinCodeNotification);
    FORWARD(paSipPinCodeResultNotification, FnPaPinCodeResultNotification);
    FORWARD(paSipCallTypeNotification, FnPaCallTypeNotification);
    FORWARD(paSipRecordResultNotification, FnPaRecordResultNotification);
    FORWARD(paSipACBCallRequest, FnPaACBCallRequest);
    FORWARD(paSipACBCallTimeout, FnPaACBCallTimeout);
    FORWARD(paSipCallParkInvalid, FnPaCallParkInvalid);
    FORWARD(paSipOnlineStateNotify, FnPaOnlineStateNotify);
    FORWARD(paSipUnsubCorpDir, FnPaUnsubCorpDir);
    FORWARD(paSipSubCorpDir, FnPaNoWarnNotify);
    FORWARD(paSipForceUnregInfo, FnPaForceUnregInfo);
    FORWARD(paSipNotifyAuthType, FnPaNotifyAuthType);
    FORWARD(paSipSimpleMessageSummaryNotification, FnPaSimpleMessageSummaryNotification);
    FORWARD(paSipServiceRightsResultNotification, FnPaServiceRightsResultNotification);
    FORWARD(paSipUaProfileResultNotification, FnPaUaProfileResultNotification);
    FORWARD(paSipServiceRightsNotification, FnPaServiceRightsNotification);
    FORWARD(paSipUaProfileNotification, FnPaUaProfileNotification);
    FORWARD(paSipServiceRightsMessageNotification, FnPaServiceRightsMessageNotification);
    FORWARD(paSipCheckSyncNotification, FnPaCheckSyncNotifycation);
    FORWARD(paSipCallCompletionNotification, FnPaCallCompletionNotification);
    FORWARD(paSipReLoginMessageNotification, FnPaReLoginMessageNotification);
    FORWARD(paSipConfEventNotification, FnPaConfEventNotification);
    FORWARD(paSipConfGetRandomNumNotification, FnPaConfGetRandomNumNotification);
    FORWARD(paSipConfRequestResultNotification, FnPaConfRequestResultNotification);
    FORWARD(paSipConfStateNotification, FnPaConfStateNotification);
    FORWARD(paSipConfBeTransToConfNotification, FnPaConfBeTransToConfNotification);
    FORWARD(paSipLinkAgeConfOpResultNotification, FnPaLinkAgeConfOpResultNotification);
    FORWARD(paSipConfBeMutilToConfNotification, FnPaConfBeMutilToConfNotification);
    FORWARD(paSipConfOnVrelResp, FnPaConfOnVrelResp);
    FORWARD(paSipMobileBeTransToConfNotification, FnPaMobileBeTransToConfNotification);
    FORWARD(paSipServerCheckOkNotification, FnPaServerCheckOkNotification);
    FORWARD(paSipRecordInfoNotifycation, FnPaRecordInfoNotifycation);
    FORWARD(paSipJointCmdNotification, FnPaJointCmdNotification);
    FORWARD(paSipIsPcJointStarted, FnPaIsPcJointStarted);
    FORWARD(paSipCloseChannelRequest, FnPaCloseChannelRequest);
    FORWARD(paSipCallInfoSubscribeResultNotification, FnPaCallInfoSubscribeResultNotification);
    FORWARD(paSipCallInfoUnSubscribeResultNotification, FnPaCallInfoUnSubscribeResultNotification);
    FORWARD(paSipLineSeizeSubscribeResultNotification, FnPaLineSeizeSubscribeResultNotification);
    FORWARD(paSipLineSeizeUnSubscribeResultNotification, FnPaLineSeizeUnSubscribeResultNotification);
    FORWARD(paSipLineSeizeNotify, FnPaLineSeizeNotify);
    FORWARD(paSipSCAStateNotify, FnPaSCAStateNotify);
    FORWARD(paSipPickupMessageNotification, FnPaPickupMessageNotification);
    FORWARD(paSipTurnCallMessageNotification, FnPaTurnCallNotify);
    FORWARD(paSipVoiceMailSubscribeResultNotification, FnPaVoiceMailSubscribeResultNotification);
    FORWARD(paSipBlfSubscribeResultNotification, FnPaBlfSubscribeResultNotification);
    FORWARD(paSipRlsSubscribeResultNotification, FnPaRlsSubscribeResultNotification);
    FORWARD(paSipOnlineSubscribeResultNotification, FnPaOnlineSubscribeResultNotification);
    FORWARD(paSipCorpDirSubscribeResultNotification, FnPaCorpDirSubscribeResultNotification);
    FORWARD(paSipCallCompletionSubscribeResultNotification, FnPaCallCompletionSubscribeResultNotification);
    FORWARD(paSipImsFowardNotification, FnPaImsFowardNotification);
    FORWARD(paSipLogOutNotification, FnPaLogOutNotification);
    FORWARD(paSipServiceSuccNotification, FnPaServiceSuccNotification);
    FORWARD(paSipIMSNotification, FnPaIMSNotification);
    FORWARD(paSipIMSDisasterRecovryReReg, FnPaIMSDisasterRecovryReReg);
    FORWARD(paSipNotifyStopJoint, FnPaNotifyStopJoint);
    FORWARD(paSipUMMsgNotification, FnPaUMMsgNotification);
    FORWARD(paSipDia183BusyNotification, FnPaDia183BusyNotification);
    FORWARD(paSipDiaPickUpRemoteInfoNotification, FnPaDiaPickUpRemoteInfoNotification);
    FORWARD(paSipGetNetCfg, FnPaGetNetCfg);
    FORWARD(paSipSetCancelReason, FnPaSetCancelReason);
    FORWARD(paSipUpdateRemoteInfoNotification, FnPaUpdateRemoteInfoNotification);
    FORWARD(paSipLinkAgeConfReferResult, FnPaLinkAgeConfReferResult);
    FORWARD(paSipLinkAgeConfCreateConf, FnPaLinkAgeConfCreateConf);
    FORWARD(paSipLinkAgeBeTransToConf, FnPaLinkAgeBeTransToConf);
    FORWARD(paSipLinkAgeConfCreateNotify, FnPaLinkAgeConfCreateNotify);
    FORWARD(paSipVoiceConfToVideoConfResultNotification, FnPaVoiceConfToVideoConfResultNotification);
    FORWARD(paSipAccountIsIdle, FnPaAccountIsIdle);
    FORWARD(paSipSendMsgToSelf, FnPaSendMsgToSelf);
    FORWARD(paSipSspMsgSend, FnPaSspMsgSend);
    FORWARD(paSipVrelConfProc, FnPaVrelConfProc);
    FORWARD(paSipOnSocketRecvFailProc, FnPaOnSocketRecvFailProc);
    FORWARD(paSipOnSipPortChange, FnPaOnSipPortChange);
    FORWARD(paSipGetAccountIsDeregDisconnect, FnPaGetAccountIsDeregDisconnect);
    FORWARD(paSipOnLogicChanOpened, FnPaOnLogicChanOpened);
    FORWARD(paSipOnLogicChanClosed, FnPaOnLogicChanClosed);
    FORWARD(paSipOnLogicChanUpdated, FnPaOnLogicChanUpdated);
    FORWARD(paSipChanRXParamsInd, FnPaChanRXParamsInd);
    FORWARD(paSipCapCmpResult, FnPaCapCmpResult);
    FORWARD(paSipMediaIdrReq, FnPaMediaIdrReq);
    FORWARD(paSipAntiLossCapNotify, FnPaAntiLossCapNotify);
    FORWARD(paSipBfcpConfCtrlCapNotify, FnPaBfcpConfCtrlCapNotify);
    FORWARD(paSipOnChanActive, FnPaOnChanActive);
    FORWARD(paSipOnAuxTokenRspNotify, FnPaOnAuxTokenRspNotify);
    FORWARD(paSipOnOnConfCtrlDataNotify, FnPaOnConfCtrlDataNotify);
    FORWARD(paSipOnUeCtrlRespNotify, FnPaOnUeCtrlRespNotify);
    FORWARD(paSipOnGetMediaCapConfig, FnPaOnGetMediaCapConfig);
    FORWARD(paSipOnGetAccountIDByChanUserID, FnpaSipOnGetAccountIDByChanUserID);
    FORWARD(paSipOnStavoConfInfoNotify, FnPaOnStavoConfInfoNotify);
    FORWARD(paSipOnDialogInfo, FnPaOnDialogInfo);
    FORWARD(paSipOnHeadImgUpdate, FnPaOnHeadImgUpdateNotify);
    FORWARD(paSipOnPCJointReqResp, FnPaOnPCJointReqResp);
    FORWARD(paSipOnGetRegCallCompletion, FnPaOnGetRegCallCompletion);
    FORWARD(paSipOnGetLogPrintMode, FnPaOnGetLogPrintMode);
    FORWARD(paSipLinkageOnStavoConfInfoNotify, FnPaLinkageOnStavoConfInfoNotify);
    FORWARD(paSipCheckMediaChanParamsChange, FnPaCheckMediaChanParamsChange);
    FORWARD(paSipOnACBFullNumberNotify, FnPaOnACBFullNumberNotify);
    FORWARD(paSipBFCPReinitNotify, FnPaSipBFCPReinitNotify);
    FORWARD(paSipGetContactWithBrimletSymbol, FnPaGetContactWithBrimletSymbol);
    FORWARD(paSipIsSupportMutiUser, FnPaGetIsSupportMutiUser);
    FORWARD(paSipReCfgUserAgent, FnPaReCfgUserAgent);
#undef FORWARD
    return table;
}

}  // namespace

const SipCallFnTable& sip_events() {
    static const SipCallFnTable table = all_events();
    return table;
}

}  // namespace zan
