// A single call: placed, answered, held, transferred, ended, and what the far end does to it meanwhile.
//
// For the call thread. A result is 0 or one of zan_call/errors.h.
#pragma once

#include <string>

#include "calls/call_record.h"

// Declared outside the namespace on purpose: the same line inside zan would introduce a different
// type, zan::CALL_S_CALL_INFO, and pointers to the client's record would no longer fit.
struct CALL_S_CALL_INFO;

namespace zan {

// Names alone are enough here, since these records are passed by pointer. Whoever reads or fills
// one has to include its definition as well.
struct PA_S_CONNECTION_INFO;
struct PA_S_RINGBACK_INFO;
struct PA_S_CALL_END_INFO;
struct PA_S_MODIFY_REQUEST;
struct PA_S_TRANSFER_INFO;
struct PA_S_FORWARD_HISTORY;
struct PA_S_REMOTE_INFO;
struct PA_S_CONTENT_TYPE;
struct PA_S_DST_INFO;
struct PA_S_JOINT_STATE_INFO;
struct CallIDList;

// ---- The calls there are

uint32_t CallBasicInit();
uint32_t CallBasicUninit();

// With several users there is one call at a time: a stranger's that only rings gives way.
void CallBasicMakeRoom();
// The pointer leads to a record that is emptied for reuse once the call is destroyed. Keep the id,
// not the pointer, across anything that may end the call, such as running a stage.
uint32_t callbasicCreateBasicCall(CALL_S_BASIC_CALL** call, uint32_t account);
uint32_t CallBasicCreateBasicCallID(uint32_t* call_id, uint32_t account);
// The low byte of an id is logged as the call's index when it is destroyed: 0x1203 & 0xFF gives
// index 3. Ids that differ in the higher bits can therefore share an index, so compare whole ids.
uint32_t callbasicGetBasicCallByID(uint32_t call_id, CALL_S_BASIC_CALL** call);

uint32_t callbasicGetCurrentActiveCall(CALL_S_BASIC_CALL** call);
uint32_t CallBasicIsAllCallFree();
uint32_t CallBasicIsNoOtherCall(uint32_t call_id);
// 1: another call rings, talks or waits. A stranger's counts only once it has been answered.
uint32_t callbasicIsASpecialCallExclude(uint32_t call_id);
// A plain yes or no, unlike the neighbours that return a number: true is not an error code here.
bool another_stranger_rings(uint32_t call_id);
uint32_t CallBaiscHaveRmtCtrlCall();
uint32_t CallBasicGetAccountCallIDs(uint32_t account, uint32_t* call_ids, uint32_t* count);
uint32_t CallBasicGetCallConnectCount(uint32_t* count);
uint32_t CallBasicGetCallIDBySession(uint32_t session, uint32_t* call_id);
uint32_t CallBasicCheckCallNumberExist(const char* number);
uint32_t CallBaiscAccountIsIdle(uint32_t account);
uint32_t CallBasicHaveLiveRemoteConfCall();
uint32_t CallBasicCheckJointLineIsIdle(uint32_t account, uint32_t line);
uint32_t CallBasicRegisterCallNumIsCallOut(uint32_t account, const char* number, uint32_t service_type);
// 1: one more call of this kind doesn't fit; `reason` tells why.
uint32_t CallBasicCheckCallResouce(uint32_t call_type, uint32_t exists, uint32_t encryption, uint32_t* reason,
                                   uint32_t account);

// ---- What a call remembers

uint32_t CallBasicJudgeNeedOpenChn(uint32_t call_id);
uint32_t CallBasicIsVirtualIn(uint32_t call_id);
uint32_t CallBasicJudgeCtdCall(uint32_t call_id);

// What its user hears while nobody speaks: dial tone, busy tone and the like.
uint32_t start_call_tone(CALL_S_BASIC_CALL& call, uint32_t tone);
// Like start_call_tone it takes a reference, so the caller must have found the call first; there
// is no id to look up and no null to pass.
uint32_t stop_call_tone(CALL_S_BASIC_CALL& call);
// The result is a string of its own and may outlive the buffer behind `text`. With one pair
// removed, ""Bob"" becomes "Bob", still quoted.
std::string without_quotes(std::string_view text);  // one enclosing pair

// Neither field has a default, so a local CallAttributes without braces holds undefined values.
// Fill both, for instance {2, call_type} when either protocol will do.
struct CallAttributes {
    uint32_t protocol;  // 0 SIP, 1 H.323, 2 either
    uint32_t call_type;
};
uint32_t CallBasicSetBlockAtt(uint32_t call_id, const CallAttributes* attributes);
uint32_t CallBasicSaveCallOutInfo(uint32_t call_id, uint32_t call_type, uint32_t aim, const char* number);
uint32_t CallBasicSaveCallAcceptInfo(uint32_t call_id, uint32_t line, uint32_t accept_video);
uint32_t CallBasicSaveCallInInfo(uint32_t call_id, const PA_S_CONNECTION_INFO* info);

uint32_t CallBasicGetCallInfo(uint32_t call_id, CALL_S_CALL_INFO* info);
// Takes no call id: everything comes from the connection, so it suits an incoming call that has no
// record. CallBasicGetCallInfo fills the same client record from an existing call.
uint32_t CallBasicGetIncomingCallInfo(const PA_S_CONNECTION_INFO* connection, CALL_S_CALL_INFO* info);

// ---- Its clocks

void CallBasicStartCallIOTimer(uint32_t call_id, call_thread::milliseconds time);
// An id that is no longer known is ignored, as in the other functions for clocks; none of them
// reports back whether a clock was started or stopped.
void CallBasicStopCallIOTimer(uint32_t call_id);
// At most one call in use per account carries this clock. If another already does, or the
// account's configuration wants no reports, nothing is started.
void CallBasicStartCallInfoTimer(uint32_t call_id);
// Has to run before the call is given up, at the latest in its DESTROY stage. It passes the clock
// on to another live call of the account, whereas callbasicDestroyBasicCall just stops it, and the
// remaining calls would go without reports.
void CallBasicStopCallInfoTimer(uint32_t call_id);
// Does nothing unless remote_control is already set in the call, so set that first. The time is
// fixed at 210 seconds, three and a half minutes, and starting again begins it anew.
void CallBasicStartRmtCtrlCallTimer(uint32_t call_id);
void CallBasicStopRmtCtrlCallTimer(uint32_t call_id);
// Runs out once per start, after the milliseconds configured for the account: 5000 means five
// seconds. Another report needs another start.
void CallBasicStartReportQosTimer(uint32_t call_id);
void CallBasicStopReportQosTimer(uint32_t call_id);
// Ticks every second until stopped, if the account's media configuration asks for detection. If it
// doesn't, a clock that is already running is left alone.
void CallBasicStartNoStreamDetectTimer(uint32_t call_id);
// Also sets the counted silence back to 0. To begin detection afresh, stop and then start; a mere
// second start keeps the seconds counted so far.
void CallBasicStopNoStreamDetectTimer(uint32_t call_id);

// ---- Beginning

uint32_t CallBasicStartCall(uint32_t call_id);
// start_call.h declares a function of this name that takes the record. The argument decides which
// one is meant: an id leads here, a CALL_S_BASIC_CALL there. The same goes for
// CallBasicStartNormalCall.
uint32_t CallBasicPauseLineseize(uint32_t call_id);
uint32_t CallBasicStartNormalCall(uint32_t call_id);
void callbasicFillDstInfo(const CALL_S_BASIC_CALL* call, PA_S_DST_INFO* destination);

uint32_t CallBasicAcceptCall(uint32_t call_id);
uint32_t CallBasicAcceptNormalCall(uint32_t call_id);
uint32_t CallBasicAlertingCall(uint32_t call_id);

uint32_t CallBasicDivertCall(uint32_t call_id, const char* number, uint32_t service_type);
uint32_t CallBasicDivertInviteCall(uint32_t call_id, const DivertParameters* parameters);
// Forward kind: 0 always, 1 when busy, 2 without an answer. `taken`: the call has been dealt with.
uint32_t CallBasicLocalForwardCall(CALL_S_BASIC_CALL* call, uint32_t kind, uint32_t* taken);
uint32_t CallBasicCheckCallLocalNumber(const char* number, uint32_t protocol);
uint32_t CallBasicCheckStrIsLocalIP(const char* text);

// ---- In the middle

uint32_t CallBasicHoldCall(uint32_t call_id, uint32_t hold_type);
uint32_t CallBasicUnholdCall(uint32_t call_id, uint32_t hold_type);
uint32_t CallBasicHoldNormalCall(uint32_t call_id, uint32_t hold_type);
uint32_t CallBasicUnHoldNormalCall(uint32_t call_id, uint32_t hold_type);
uint32_t CallBasicOnHoldResult(uint32_t call_id, uint32_t result);
uint32_t CallBasicOnUnHoldResult(uint32_t call_id, uint32_t result);
void remember_picture(CALL_S_BASIC_CALL& call);  // to bring it back with the sound
uint32_t CallBasicModifyHoldDir(uint32_t call_id);
uint32_t CallBasicModifyUnHoldDir(uint32_t call_id);
uint32_t CallBasicConvertHoldType(uint32_t hold_type);
uint32_t CallBasicHoldAllActiveCallExclude(uint32_t call_id, CallIDList* held);
uint32_t CallBasicHoldSpecialLiveCall(uint32_t call_id, CallIDList* held, uint32_t hold_type);

uint32_t CallBasicBldTransferCall(uint32_t call_id, const char* number);
// transfer_call.h has a second form that takes the record and runs as a stage of the call; passing
// an id selects this one.
uint32_t CallBasicBldTransferInviteCall(uint32_t call_id, const char* number);
// Both are plain numbers, so the compiler won't notice if they are swapped: the call that
// transfers comes first, the one transferred second.
uint32_t CallBasicAtdTransferCall(uint32_t transferer, uint32_t transferee);
uint32_t CallBasicTransferToConf(uint32_t call_id, uint32_t other_call);
uint32_t CallBasicMobileExtendCall(uint32_t call_id, const char* number);
uint32_t CallBasicSendTranferResult(uint32_t call_id, uint32_t other_call, uint32_t result);

uint32_t CallBasicSendDtmf(uint32_t call_id, uint32_t key);
uint32_t CallBasicSendDtmfOnCall(uint32_t call_id, const DtmfParameters* parameters);

uint32_t CallBasicRecordOn(uint32_t call_id);
uint32_t CallBasicRecordOff(uint32_t call_id);

// What this side wants changed.
uint32_t CallBasicModifyCall(uint32_t call_id);
uint32_t CallBasicAddVideoRsp(uint32_t call_id, uint32_t accept);
void callbasicNotifyMoidfyCallResult(uint32_t call_id, uint32_t result);
uint32_t CallBasicStartVantorConf(const CALL_S_BASIC_CALL* call, uint32_t flag);
void CallBasicEndVantorConf(const CALL_S_BASIC_CALL* call);

// ---- Ending

uint32_t CallBasicEndCall(uint32_t call_id);
uint32_t CallBasicEndNormalCall(uint32_t call_id);
// Returns the error of the lookup when the id is unknown, so a second destroy by id reports an
// error instead of passing silently. Otherwise it returns 0, even if the call was already on its
// way out.
uint32_t CallBasicDestroyCall(uint32_t call_id);
// Null, a record not in use and a call already being destroyed are ignored. The state becomes BUTT
// before the DESTROY stage runs, so a row that destroys the call again returns at once. Then the
// clocks are stopped, what the stages did is undone, and the record is given up last, because the
// undo functions still get the id. While a stage of the call is being walked, the record is merely
// marked as not in use.
void callbasicDestroyBasicCall(CALL_S_BASIC_CALL* call);
uint32_t CallBasicSetEndCallReason(uint32_t call_id, uint32_t cause, uint32_t reason);
void CallBasicSetSCAStateBeforeEndCall(const CALL_S_BASIC_CALL* call);
void CallBasicEndAllIdelStateCall();
void CallBasicEndAllIdelStateCallExclude(uint32_t call_id);
void CallBasicEndAllAswInStateCall();
void CallBasicEndAllAswInStateCallExclude(uint32_t call_id);
void CallBasicEndCallBySipAccountID(uint32_t account);
void CallBasicEndCallByH323AccountID(uint32_t account);
void CallBasicEndCallByState(uint32_t state);
void CallBasicEndOutgoingCalls();
void CallBasicEndLiveCalls();
void CallBasicEndHeldCalls();

// ---- What the protocol adapter reports

uint32_t CallBasicOnIncommingCall(PA_S_CONNECTION_INFO* info);  // writes the new call's id into the record
// The connection is const here, so the new id isn't written into it; it comes as a separate
// argument.
uint32_t CallBaiscIncommingCallCommonOperation(const PA_S_CONNECTION_INFO* info, uint32_t call_id);
uint32_t callbasicSetIncomeCallSCA4OVEX1(uint32_t account, CALL_S_BASIC_CALL* call);

uint32_t CallBasicOnRingbackCall(uint32_t call_id, const PA_S_RINGBACK_INFO* info, const char* message);
uint32_t CallBasicOnConnectedCall(uint32_t call_id, const PA_S_CONNECTION_INFO* info);
uint32_t CallBasicCallEndedInd(uint32_t call_id, uint32_t site_type, const PA_S_CALL_END_INFO* info);
uint32_t CallBasicOnEndCall(uint32_t call_id, uint32_t site_type, const PA_S_CALL_END_INFO* info);
uint32_t CallBasicIsNeedAutoReCall(uint32_t call_id, const PA_S_CALL_END_INFO* info);
void CallBasicUpdateReCallInfo(CALL_S_BASIC_CALL* call);

uint32_t CallBasicOnModifyCallReq(uint32_t call_id, uint32_t aim, uint32_t hold_type,
                                  const PA_S_MODIFY_REQUEST* request);
// Own request: 1 this side asked, 0 the far end did.
uint32_t CallBasicOnModifyCallResult(uint32_t call_id, uint32_t result, uint32_t own_request,
                                     const uint32_t* joined_ims_conference);
uint32_t CallBasicOnModifyCancel(uint32_t call_id);
uint32_t CallBasicNotifyUIModifyCallType(uint32_t call_id, uint32_t result);
uint32_t CallBasicAcceptModifyCall(uint32_t call_id, uint32_t aim);
uint32_t CallBasicOnAddVideoRequest(uint32_t call_id);
uint32_t CallBasicOnReinviteReqNotify(uint32_t call_id);

uint32_t CallBasicOnTransferCallRequest(uint32_t call_id, const PA_S_TRANSFER_INFO* request);
uint32_t CallBasicOnTransferCallResult(uint32_t call_id, uint32_t unused, uint32_t result);
uint32_t CallBasicOnTransferRecvSucRsp(uint32_t call_id);
uint32_t CallBasicOnBeReplacedCall(uint32_t call_id);
uint32_t CallBasicOnReplacedCall(uint32_t call_id);
// A const void* accepts a pointer to any object, so the compiler can't check that the right kind
// of record is passed.
uint32_t CallBasicOnRedirectCall(uint32_t call_id, const void* redirect);
// The account comes before the call id here, the reverse of what the neighbours lead one to
// expect. Both are uint32_t, so a swap compiles.
uint32_t CallBasicOnBeForwarded(uint32_t account, uint32_t call_id, const PA_S_FORWARD_HISTORY* history);
uint32_t CallBasicOnUpdateRemoteInfo(uint32_t call_id, const PA_S_REMOTE_INFO* info);
// Three texts of the same type in a row: display name, product, version. info_of passes them on to
// separate client fields, so a mix-up here would show up there.
uint32_t CallBasicOnRemProductInfo(uint32_t call_id, uint32_t bandwidth, const char* display_name, const char* product,
                                   const char* version);
uint32_t CallBasicOnPinCodeCall(uint32_t call_id, uint32_t valid);
uint32_t CallBasicOnPinCodeResult(uint32_t call_id, uint32_t result);
uint32_t CallBasicSetCancelNoLog(uint32_t call_id);  // another telephone has answered
uint32_t CallBasicOnConnectedRmtCtrl(uint32_t call_id, uint32_t remote_control);
uint32_t CallBasicOnRecordResult(uint32_t call_id, uint32_t result);
// Identified by account and number, not by a call id, so the request needn't belong to a call that
// exists.
uint32_t CallBasicOnACBCallRequest(uint32_t account, const char* number);
uint32_t CallBasicOnACBCallTimeout(uint32_t account, const char* number);
uint32_t CallBasicOnCallParkInvalid(uint32_t call_id);
uint32_t CallBasicOnTurnCallNotify(uint32_t account, const char* number, uint32_t indicate);
uint32_t CallBasicOnSaveImsResult(uint32_t call_id, uint32_t result, uint32_t cause);
uint32_t CallBasicOnDialogInfo(uint32_t call_id, const PA_S_CONTENT_TYPE* type, const char* body);
uint32_t CallBasicNotifyCheckSync(uint32_t account, uint32_t need_reboot);
// Both values are eight bits wide; a larger number is cut to its low byte, 256 becoming 0.
uint32_t CallBasicOnLocMTNotify(uint32_t call_id, uint8_t m, uint8_t t);
uint32_t CallBasicOnSiteCallInd(uint32_t call_id);
uint32_t CallBasicOnNullTcsNotify(uint32_t call_id);

// Only logged.
uint32_t CallBasicOnDtmfNotify(uint32_t call_id, uint8_t character);
uint32_t CallBasicOnH263MultiPicNotify(uint32_t call_id, uint32_t mode, uint32_t picture_mode, uint32_t pictures);
uint32_t CallBasicOnConfctrlPwdNodity(uint32_t call_id);
uint32_t CallBasicOnRemIpNotify(uint32_t call_id, const void* address, uint32_t port, uint32_t bandwidth);
// Sixteen bits each, so 65535 is the most that fits; 70000 would arrive as 4464.
uint32_t CallBasicOnAccountInfo(uint32_t call_id, uint16_t time_left, uint16_t money_left);
uint32_t CallBasicOnFollowRefreshInd(uint32_t call_id, uint32_t on);
uint32_t CallBasicOnFollowRefreshReq(uint32_t call_id, uint32_t channel);
uint32_t CallBasicOnBackupInd(uint32_t call_id, uint16_t backup_time);
uint32_t CallBasicOnRemMSDStatusValue(uint32_t call_id, uint32_t value);

}  // namespace zan
