// One face for both signalling stacks. The caller names the protocol of a call or an account; what only one of the
// stacks can do takes no protocol.
//
// For the call thread. A result is 0, the stack's own code, or 1 for a protocol or stack that can't do it. What a peer
// or server answers comes later, through the table in callback_table.h.
#pragma once

#include "adapters/protocol/adapter_records.h"
#include "adapters/protocol/h323_records.h"
#include "adapters/protocol/sip_operation.h"
#include "platform/sip/sip_api.h"

namespace zan {

struct PaCallbackTable;
class CallMessage;

// ---- Start and stop

uint32_t PA_LoadH323Lib();
uint32_t PA_RegCallbacks(const PaCallbackTable* table);
uint32_t PA_Init(const PA_S_CONFIG* config);
uint32_t PA_DeInit();
bool PA_WaitsForAnswers();  // of others to our requests
uint32_t PA_ReConfigSipCfg(const PA_S_CONFIG* config);

// What a stack posted to itself comes back to it on the call thread.
uint32_t PA_SipMsgHdlrProc(const CallMessage& message);
uint32_t PA_H323cMsgHdlrProc(const CallMessage& message);

// SIP_OPERATION: the SIP stack does it as it is.
#define SIP_OPERATION(name, operation) inline constexpr auto& name = SipOperation<#name, operation>::run

// ---- Registration

// Type, H.323 only: 0 automatic, 1 by the user.
uint32_t PA_Register(uint32_t account, uint32_t protocol, uint32_t type);
uint32_t PA_Unregister(uint32_t account, uint32_t protocol, uint32_t force);

enum LineState : uint32_t {
    line_unregistered = 0,
    line_registering = 1,
    line_registered = 2,
    line_deregistering = 3,
    line_failed = 4,
    line_unknown = 5,
};
// The sub-state is the H.323 stack's; either output may be null.
uint32_t PA_GetLineRegState(uint32_t account, uint32_t protocol, uint32_t* state, uint32_t* sub_state);
uint32_t PA_GetSipLineRegingState(uint32_t account, uint32_t* server_index);  // 0 to 4: the server in use
// Room for 10 addresses.
uint32_t PA_GetIpAddrsByProtocolType(uint32_t account, uint32_t protocol, PA_S_IP_ADDR* addresses, uint32_t* count);

SIP_OPERATION(PA_SetSipAccount, SIP_SetAccount);
SIP_OPERATION(PA_SetSGNINFO, SIP_SetSGNINFO);
SIP_OPERATION(PA_SetSGNMNR, SIP_SetSGNMNR);
SIP_OPERATION(PA_SetSRVMNR, SIP_SetSRVMNR);
SIP_OPERATION(PA_RegCfgUpdate, SIP_RegCfgUpdate);
SIP_OPERATION(PA_SipShutdown, SIP_Shutdown);
SIP_OPERATION(PA_SetRegRefreshFlag, SIP_SetRegRefreshFlag);
SIP_OPERATION(PA_GetRegRefreshFlag, SIP_GetRegRefreshFlag);
SIP_OPERATION(PA_StartRefreshRegister, SIP_StartRefreshRegister);
SIP_OPERATION(PA_StopRefreshRegister, SIP_StopRefreshRegister);
SIP_OPERATION(PA_SendRegisterForSipServerLinkState, SIP_SendRegisterForSipServerLinkState);
SIP_OPERATION(PA_GetLineCurrentServer, SIP_GetLineCurrentServer);
SIP_OPERATION(PA_GetIpAddrsByLineId, SIP_GetIpAddrsByLineId);
SIP_OPERATION(PA_GetAccountLocalIPStr, SIP_GetAccountLocalIPStr);
SIP_OPERATION(PA_DelSipUnEstablishLink, SIP_DelUnEstablishedLink);
SIP_OPERATION(PA_Clear3263Cache, SIP_Clear3263Cache);
SIP_OPERATION(PA_Options, SIP_Options);
SIP_OPERATION(PA_ReconfigAllowCfg, SIP_ReconfigAllowCfg);

// ---- Subscriptions

enum PA_E_EVENT_TYPE : uint32_t {
    PA_E_EVENT_TYPE_IDLE,
    PA_E_EVENT_TYPE_REFER,
    PA_E_EVENT_TYPE_PRESENCE,
    PA_E_EVENT_TYPE_WINFO,
    PA_E_EVENT_TYPE_MESSAGE_SUMMARY,
    PA_E_EVENT_TYPE_REG,
    PA_E_EVENT_TYPE_POC_SETTINGS,
    PA_E_EVENT_TYPE_SERVICERIGHT,
    PA_E_EVENT_TYPE_CALLINFO,   // the states of a shared line
    PA_E_EVENT_TYPE_LINESEIZE,  // `parameter` is the line's id
    PA_E_EVENT_TYPE_DIALOG,
    PA_E_EVENT_TYPE_ONLINE,
    PA_E_EVENT_TYPE_NETADDR,  // the corporate directory
    PA_E_EVENT_TYPE_AUTHTYPE,
    PA_E_EVENT_TYPE_UAPROFILE,
    PA_E_EVENT_TYPE_CHECK_SYNC,
    PA_E_EVENT_TYPE_CALL_COMPLETION,
    PA_E_EVENT_TYPE_GETVMR,
    PA_E_EVENT_TYPE_GET_CONF_LIST,
    PA_E_EVENT_TYPE_BUTT,
};

// By SUBSCRIBE, or once with an INFO.
enum SubscribeMethod : uint32_t { by_subscribe = 1, by_info = 2 };
uint32_t PA_Subscribe(uint32_t account, uint32_t event, const void* parameter, uint32_t method);

SIP_OPERATION(PA_UnSubscribe, SIP_UnSubscribe);  // (account, event, force, parameter)
SIP_OPERATION(PA_PauseRefSubscribe, SIP_PauseRefSubscribe);
SIP_OPERATION(PA_ReSubscribe, SIP_ReSubscribe);
SIP_OPERATION(PA_FreeAllSubManager, SIP_FreeAllSubManager);
SIP_OPERATION(PA_DelSubList, SIP_DelSubList);
SIP_OPERATION(PA_GetSubState, SIP_GetSubState);  // in the numbers of LineState
SIP_OPERATION(PA_GetLineSeizeSubState, SIP_GetLineSeizeSubState);
SIP_OPERATION(PA_PublishStatus, SIP_PublishStatus);

// ---- A call, from its connection to its end

uint32_t PA_CallCreate(uint32_t call, uint32_t account, uint32_t protocol, uint32_t* connection);
void PA_SynCallId(uint32_t protocol, uint32_t connection, uint32_t call);
// Make a new SRTP key: `new_srtp_key`.
uint32_t PA_SetLocalCaps(uint32_t connection, uint32_t protocol, const MediaOffer& offer, uint32_t new_srtp_key);
uint32_t PA_CallStart(uint32_t connection, uint32_t protocol, const PA_S_DST_INFO* destination);

uint32_t PA_CallAlert(uint32_t connection, uint32_t protocol, uint32_t call, uint32_t queued, const char* text);
uint32_t PA_CallAccept(uint32_t call, uint32_t connection, uint32_t protocol);
uint32_t PA_CallDivert(uint32_t connection, uint32_t protocol, const char* number, uint32_t type);

uint32_t PA_CallModify(uint32_t connection, uint32_t protocol, uint32_t aim);  // SipModifyAim
uint32_t PA_CallModificationAccept(uint32_t connection, uint32_t protocol);
uint32_t PA_CallModificationReject(uint32_t connection, uint32_t protocol, uint32_t reason);
uint32_t PA_CallTransfer(uint32_t connection, uint32_t protocol, uint32_t account, const PA_S_TRANSFER_INFO* transfer);
uint32_t PA_CallTransferAccept(uint32_t connection, uint32_t protocol);
uint32_t PA_CallTransferReject(uint32_t connection, uint32_t protocol);
uint32_t PA_CallRecord(uint32_t connection, uint32_t protocol, uint32_t stop);
// In whatever state the call is. A caller who still waits for an answer gets the status `refusal`.
uint32_t PA_CallEnd(uint32_t connection, uint32_t protocol, uint32_t refusal = 486);

uint32_t PA_OpenLogicChannel(uint32_t connection, uint32_t protocol);
uint32_t PA_CloseLogicChannel(uint32_t connection, uint32_t protocol);
uint32_t PA_SendIdrReqInfo(uint32_t connection, uint32_t protocol, uint32_t media_type);  // 1 video, 2 presentation
uint32_t PA_SendAudioChanActiveInd(uint32_t connection, uint32_t protocol, uint8_t microphone_on);

uint32_t PA_GetCommNonStdCap(uint32_t connection, uint32_t protocol, PA_S_NON_STD_CAP* capabilities);
// Why a call without common media ended.
void PA_GetSipNegoFailedReason(uint32_t error, PA_S_CALL_END_INFO* reason);

SIP_OPERATION(PA_SetExtendBody, SIP_SetExtendBody);
SIP_OPERATION(PA_ConnectionIsExist, SIP_ConnectionIsExist);
SIP_OPERATION(PA_GetConnLocalIPStr, SIP_GetConnLocalIPStr);
SIP_OPERATION(PA_GetVideoOrientType, SIP_GetVideoOrientType);
SIP_OPERATION(PA_ReportTermConfCap, SIP_ReportTermConfCap);
SIP_OPERATION(PA_SendDialogInfo, SIP_SendDialogInfo);
SIP_OPERATION(PA_SendQosInfo, SIP_SendQosInfo);
SIP_OPERATION(PA_SendUeCtrlReq, SIP_SendUeCtrlReq);

// ---- The right to present

uint32_t PA_CloseAuxChan(uint32_t connection, uint32_t protocol);
uint32_t PA_SendAuxVideoTokenReq(uint32_t connection, uint32_t protocol, uint32_t request);  // 0 gives it back
SIP_OPERATION(PA_SendBfcpConfCtrlMsg, SIP_SendBfcpConfCtrlMsg);

// ---- Conferences on a server, and the paired device

SIP_OPERATION(PA_VrelConfReq, SIP_VrelConfReq);
SIP_OPERATION(PA_ReqServerConfRandomNumber, SIP_ReqServerConfRandomNumber);
SIP_OPERATION(PA_ServerConfSendJoinInfo, SIP_ServerConfSendJoinInfo);
SIP_OPERATION(PA_StartDataConf, SIP_StartDataConf);
SIP_OPERATION(PA_CreateServerConf, SIP_CreateServerConf);
SIP_OPERATION(PA_AddServerConfAttendee, SIP_AddServerConfAttendee);
SIP_OPERATION(PA_DropServerConfAttendee, SIP_DropServerConfAttendee);
SIP_OPERATION(PA_ModifyServerConfAttendee, SIP_ModifyServerConfAttendee);
SIP_OPERATION(PA_EndServerConf, SIP_EndServerConf);
SIP_OPERATION(PA_ReqServerConfMergerConf, SIP_ReqServerConfMergerConf);
SIP_OPERATION(PA_ReqServerConfSplitConf, SIP_ReqServerConfSplitConf);
SIP_OPERATION(PA_CreateLinkAgeConf, SIP_CreateLinkAgeConf);
SIP_OPERATION(PA_BeTranferToLinkageConf, SIP_BeTranferToLinkageConf);
SIP_OPERATION(PA_SendLinkageReferResult, SIP_SendLinkageReferResult);
SIP_OPERATION(PA_AddLinkAgeConfAttendee, SIP_AddLinkAgeConfAttendee);
SIP_OPERATION(PA_DropLinkAgeConfAttendee, SIP_DropLinkAgeConfAttendee);
SIP_OPERATION(PA_ModifyLinkAgeConfAttendee, SIP_ModifyLinkAgeConfAttendee);
SIP_OPERATION(PA_JointStateNotify, SIP_JointStateNotify);
SIP_OPERATION(PA_JointCmdInfoResponse, SIP_JointCmdInfoResponse);
SIP_OPERATION(PA_StopPagingGroup, SIP_StopPagingGroup);

// ---- Settings

// Binds the ports again; an empty record gives them up. `rebind`: also when nothing changed.
uint32_t PA_SetSipLocalAddr(uint32_t account, const LocalAddress* address, uint32_t rebind);
uint32_t PA_SetBFCPLocalAddr(uint32_t account, const LocalAddress* address);

SIP_OPERATION(PA_SetSipStackCfg, SIP_SetSipStackCfg);
SIP_OPERATION(PA_SetUserAgent, SIP_SetUserAgent);
SIP_OPERATION(PA_CfgTptDSetDSCPValue, SIP_CfgTptDSetDSCPValue);
SIP_OPERATION(PA_CfgBfcpSetDSCPValue, SIP_CfgBfcpSetDSCPValue);
SIP_OPERATION(PA_SetPreventAttackEnable, SIP_SetPreventAttackEnable);
SIP_OPERATION(PA_SetIPWhiteList, SIP_SetIPWhiteList);
SIP_OPERATION(PA_SetPreOpenChanEnable, SIP_SetPreOpenChanEnable);
SIP_OPERATION(PA_SetCompareMode, SIP_SetCompareMode);
SIP_OPERATION(PA_SessionTimerLenient, SIP_SessionTimerLenient);
SIP_OPERATION(PA_SetStrictCheckCSEQ, SIP_SetStrictCheckCSEQ);
SIP_OPERATION(PA_SetNetworkingEnvironment, SIP_SetNetworkingEnvironment);
SIP_OPERATION(PA_SetUseTunl, SIP_SetUseTunl);
SIP_OPERATION(PA_SetStgMode, SIP_SetStgMode);
SIP_OPERATION(PA_SetNotify180Instead, SIP_SetNotify180Instead);
SIP_OPERATION(PA_SetVcomTickTime, SIP_SetVCOMTICKTIME);

SIP_OPERATION(PA_SetTlsRootCert, SIP_SetTlsRootCert);
SIP_OPERATION(PA_SetTlsServerCert, SIP_SetTlsServerCert);
SIP_OPERATION(PA_SetTlsServerKeyCert, SIP_SetTlsServerKeyCert);
SIP_OPERATION(PA_SetTlsServerKeyPsw, SIP_SetTlsServerKeyPsw);
SIP_OPERATION(PA_SetTlsVersion, SIP_SetTlsVersion);
SIP_OPERATION(PA_SetTlsAnonymous, SIP_SetTlsAnonymous);
SIP_OPERATION(PA_SetSipCipherList, SIP_setSipCipherList);
SIP_OPERATION(PA_AddSipCipherList, SIP_addSipCipherList);

SIP_OPERATION(PA_SetSrtpEncryptType, SIP_SetSrtpEncryptType);
SIP_OPERATION(PA_SetSrtpEncryptSuite, SIP_SetSrtpEncryptSuite);
SIP_OPERATION(PA_ChanResetAllEncrptSuite, SIP_ChanResetAllEncrptSuite);
SIP_OPERATION(PA_SetSrtpMkiEnable, SIP_SetSrtpMkiEnable);
SIP_OPERATION(PA_DropUnusedMediaLines, SIP_DropUnusedMediaLines);
SIP_OPERATION(PA_EnableSecureSrtp, SIP_EnableSecureSrtp);

SIP_OPERATION(PA_SetAudioFec, SIP_SetAudioFec);
SIP_OPERATION(PA_SetVideoFec, SIP_SetVideoFec);
SIP_OPERATION(PA_SetVideoArq, SIP_SetVideoArqEnable);
SIP_OPERATION(PA_SetAuxArq, SIP_SetAuxArqEnable);
SIP_OPERATION(PA_SetVideoSec, SIP_SetVideoSecVersion);
SIP_OPERATION(PA_SetAuxSec, SIP_SetAuxSecVersion);
SIP_OPERATION(PA_SetVideoBwIncludeAudio, SIP_SetVideoBwIncludeAudio);

SIP_OPERATION(PA_SetBFCPLogCfg, SIP_SetBFCPLogCfg);
SIP_OPERATION(PA_SetBfcpCfg, SIP_SetBfcpCfg);
SIP_OPERATION(PA_SetBfcpTlsParams, SIP_SetBfcpTlsParams);

// ---- Numbers and addresses

SIP_OPERATION(PA_ParseHostPort, SIP_ParseHostPort);
SIP_OPERATION(PA_GetURIFromUse, SIP_GetURIFromUse);
SIP_OPERATION(PA_GetUserFromURI, SIP_GetUserFromURI);
SIP_OPERATION(PA_GetAccountFormUri, SIP_GetAccountFormUri);
SIP_OPERATION(PA_SafeNumberConversion, SIP_SafeNumberConversion);
inline constexpr auto& PA_LogCallOutNumberPrint = SIP_LogCallOutNumberPrint;
inline constexpr auto& PA_Random = SIP_Random;

#undef SIP_OPERATION

// ---- H.323 only

#define H323_OPERATION(operation, entry, without_stack, ...) uint32_t operation(__VA_ARGS__);
#include "adapters/protocol/h323_operations.def"
#undef H323_OPERATION

}  // namespace zan
