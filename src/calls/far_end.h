// What the far end does to a call, or a server says about it: the signalling reports it here.
#pragma once

#include <cstdint>

namespace zan {

struct CALL_S_BASIC_CALL;
struct PA_S_CONNECTION_INFO;
struct PA_S_RINGBACK_INFO;
struct PA_S_CALL_END_INFO;
struct PA_S_MODIFY_REQUEST;
struct PA_S_TRANSFER_INFO;
struct PA_S_FORWARD_HISTORY;
struct PA_S_REMOTE_INFO;
struct PA_S_CONTENT_TYPE;

uint32_t CallBasicOnIncommingCall(PA_S_CONNECTION_INFO* info);  // writes the new call's id into the record
uint32_t CallBaiscIncommingCallCommonOperation(const PA_S_CONNECTION_INFO* info, CALL_S_BASIC_CALL& call);

uint32_t CallBasicOnRingbackCall(CALL_S_BASIC_CALL& call, const PA_S_RINGBACK_INFO* info, const char* message);
uint32_t CallBasicOnConnectedCall(CALL_S_BASIC_CALL& call, const PA_S_CONNECTION_INFO* info);
uint32_t CallBasicCallEndedInd(uint32_t call_id, uint32_t site_type, const PA_S_CALL_END_INFO* info);
uint32_t CallBasicOnEndCall(CALL_S_BASIC_CALL& call, uint32_t site_type, const PA_S_CALL_END_INFO* info);

uint32_t CallBasicOnModifyCallReq(CALL_S_BASIC_CALL& call, uint32_t aim, uint32_t hold_type,
                                  const PA_S_MODIFY_REQUEST* request);
// Own request: 1 this side asked, 0 the far end did.
uint32_t CallBasicOnModifyCallResult(CALL_S_BASIC_CALL& call, uint32_t result, uint32_t own_request,
                                     const uint32_t* joined_ims_conference);
uint32_t CallBasicOnModifyCancel(CALL_S_BASIC_CALL& call);
uint32_t CallBasicOnReinviteReqNotify(CALL_S_BASIC_CALL& call);

uint32_t CallBasicOnTransferCallRequest(CALL_S_BASIC_CALL& call, const PA_S_TRANSFER_INFO* request);
uint32_t CallBasicOnTransferCallResult(CALL_S_BASIC_CALL& call, uint32_t unused, uint32_t result);
uint32_t CallBasicOnTransferRecvSucRsp(CALL_S_BASIC_CALL& call);
uint32_t CallBasicOnBeReplacedCall(CALL_S_BASIC_CALL& call);
uint32_t CallBasicOnReplacedCall(CALL_S_BASIC_CALL& call);
uint32_t CallBasicOnRedirectCall(CALL_S_BASIC_CALL& call, const void* redirect);
uint32_t CallBasicOnBeForwarded(uint32_t account, uint32_t call_id, const PA_S_FORWARD_HISTORY* history);
uint32_t CallBasicOnUpdateRemoteInfo(CALL_S_BASIC_CALL& call, const PA_S_REMOTE_INFO* info);
uint32_t CallServiceOnPickUpRemoteInfo(CALL_S_BASIC_CALL& call, const char* number, const char* name);
uint32_t CallBasicOnRemProductInfo(CALL_S_BASIC_CALL& call, uint32_t bandwidth, const char* display_name,
                                   const char* product, const char* version);
uint32_t CallBasicOnPinCodeCall(uint32_t call_id, uint32_t valid);
uint32_t CallBasicOnPinCodeResult(uint32_t call_id, uint32_t result);
uint32_t CallBasicSetCancelNoLog(CALL_S_BASIC_CALL& call);  // another telephone has answered
uint32_t CallBasicOnConnectedRmtCtrl(CALL_S_BASIC_CALL& call, uint32_t remote_control);
uint32_t CallBasicOnRecordResult(CALL_S_BASIC_CALL& call, uint32_t result);
uint32_t CallBasicOnACBCallRequest(uint32_t account, const char* number);
uint32_t CallBasicOnACBCallTimeout(uint32_t account, const char* number);
uint32_t CallBasicOnCallParkInvalid(uint32_t call_id);
uint32_t CallBasicOnTurnCallNotify(uint32_t account, const char* number, uint32_t indicate);
uint32_t CallBasicOnSaveImsResult(CALL_S_BASIC_CALL& call, uint32_t result, uint32_t cause);
uint32_t CallBasicOnDialogInfo(CALL_S_BASIC_CALL& call, const PA_S_CONTENT_TYPE* type, const char* body);
uint32_t CallBasicNotifyCheckSync(uint32_t account, uint32_t need_reboot);
uint32_t CallBasicOnLocMTNotify(CALL_S_BASIC_CALL& call, uint8_t m, uint8_t t);
uint32_t CallBasicOnSiteCallInd(uint32_t call_id);
uint32_t CallBasicOnNullTcsNotify(uint32_t call_id);

// Only logged.
uint32_t CallBasicOnDtmfNotify(uint32_t call_id, uint8_t character);
uint32_t CallBasicOnH263MultiPicNotify(uint32_t call_id, uint32_t mode, uint32_t picture_mode, uint32_t pictures);
uint32_t CallBasicOnConfctrlPwdNodity(uint32_t call_id);
uint32_t CallBasicOnRemIpNotify(uint32_t call_id, const void* address, uint32_t port, uint32_t bandwidth);
uint32_t CallBasicOnAccountInfo(uint32_t call_id, uint16_t time_left, uint16_t money_left);
uint32_t CallBasicOnFollowRefreshInd(uint32_t call_id, uint32_t on);
uint32_t CallBasicOnFollowRefreshReq(uint32_t call_id, uint32_t channel);
uint32_t CallBasicOnBackupInd(uint32_t call_id, uint16_t backup_time);
uint32_t CallBasicOnRemMSDStatusValue(uint32_t call_id, uint32_t value);

}  // namespace zan
