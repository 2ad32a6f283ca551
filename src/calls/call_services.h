// What people do with several calls at a time, and what the client hears of it.
//
// Placing, answering, resuming or transferring a call may first hold the others. Such an operation answers 0 at once
// and goes on when every hold has answered; its outcome arrives as an event. For the call thread. A result is 0 or one
// of zan_call/errors.h.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "calls/engine/call_id_list.h"
#include "platform/media/media_notices.h"

struct CALL_S_CALL_INFO;
struct CALL_S_GROUP_RING;
struct CALL_S_CONF_PARAM;
struct call_s_confer_local_info;
struct call_s_forward_info;
struct call_s_ipt_data;

namespace zan {

struct CallAttributes;
struct PA_S_CONNECTION_INFO;
struct PA_S_CALL_END_INFO;
struct PA_S_MSG_SUMMARY;
struct PA_S_RECORD_INFO;

// ---- The engine (engine/service_blocks.h has the blocks themselves)

uint32_t CallServiceInit();
void CallServiceDeinit();
void CallServiceDestroyAllService();
uint32_t CallServiceClearAll();  // ends every service and every call

// Tells the waiting services what has happened. The id is the call's, for 138, 139 and 147 the conference's.
void CallServiceDispatchCallEvt(uint32_t event, uint32_t id);

// Ends the call after the message being handled: safe wherever the call is still in use.
uint32_t CallServiceInternalHangupCall(uint32_t call_id);

// ---- Beginning, answering and ending

uint32_t CallServiceCreateCallID(uint32_t account, uint32_t shared_line, uint32_t line, CallAttributes* attributes,
                                 uint32_t* call_id);
// What a call is started for.
namespace service_aim {
constexpr uint32_t normal = 0, emergency = 1, anonymous = 5;
constexpr uint32_t beside_other_calls = 6;  // outgoing calls go on
constexpr uint32_t one_key_conference = 7, pickup = 11;
constexpr uint32_t count = 12;
}  // namespace service_aim
uint32_t CallServiceStartCall(uint32_t call_id, uint32_t call_type, const char* number, uint32_t service_aim);
uint32_t CallServiceAcceptCall(uint32_t call_id, uint32_t line, uint32_t with_video);
uint32_t CallServiceEndCall(uint32_t call_id);
uint32_t CallServiceDivertCall(uint32_t call_id, const char* number);
uint32_t CallServiceGetCallMediaType(uint32_t call_id, uint32_t* call_type);
uint32_t CallServiceAnalyseCalloutAim(uint32_t call_id, const char* number, uint32_t service_aim);

// ---- Hold, transfer, replace

uint32_t CallServiceHoldCall(uint32_t call_id, uint32_t hold_type);
uint32_t CallServiceUnholdCall(uint32_t call_id, uint32_t hold_type);
uint32_t CallServiceBldTransferCall(uint32_t call_id, const char* number, uint32_t to_voicemail);
uint32_t CallServiceAtdTransferCall(uint32_t call_id, uint32_t target_call);
uint32_t CallServiceStartReplaceCall(uint32_t refer_call, uint32_t replacing_call);
uint32_t CallServiceAcceptReplaceCall(uint32_t replaced_call, uint32_t replacing_call);
uint32_t CallServiceMoblieExtendCall(uint32_t call_id, const char* number);
uint32_t CallServiceTransferToConf(uint32_t call_id, uint32_t conference_call);
uint32_t CallServiceRecordOn(uint32_t id, uint32_t is_conference);
uint32_t CallServiceRecordOff(uint32_t id, uint32_t is_conference);
uint32_t CallServiceModifyCall(uint32_t call_id);

// ---- Calls that switch a feature of the telephone system, or pick up, park and call back

// One row for each feature that is switched by dialling its code.
struct IptService {
    uint32_t enIPTServiceType;
    uint32_t ulServiceRightType;
    uint32_t bIsActiveService;  // 1: the call switches it on
    uint32_t (*build_code)(uint32_t account, const IptService& service, const call_s_ipt_data& data, char* code,
                           uint32_t size);
};
uint32_t CallBasicGetIPTService(uint32_t ipt_type, IptService* service);
uint32_t CallBasicSaveIPTServiceData(uint32_t call_id, const call_s_ipt_data* data);

uint32_t CallServiceStartServiceCall(uint32_t account, const call_s_ipt_data* data);
uint32_t CallServiceSetIPTServiceBatch(const call_s_ipt_data* data);
uint32_t CallServiceForwardConfig(const char* client, const call_s_forward_info* settings, uint32_t count);
uint32_t CallServiceSpecialCallSucc(uint32_t call_id);

uint32_t CallServiceGroupPickUp(uint32_t call_id, uint32_t call_type, const CALL_S_GROUP_RING* ring);
uint32_t CallServiceDesPickUp(uint32_t call_id, uint32_t call_type, const CALL_S_GROUP_RING* ring);
uint32_t CallServicePickupIntercomCall(uint32_t call_id);
uint32_t CallServiceRegisterCallBack(uint32_t account, const char* number);
uint32_t CallServiceUnRegisterCallBack(uint32_t account, const char* number);
uint32_t CallServiceCallPark(uint32_t call_id);
uint32_t CallServiceDirectCallPark(uint32_t call_id, const char* number);
uint32_t CallServiceGetCallPark(uint32_t call_id, uint32_t call_type, const char* number);
uint32_t CallServiceGetServiceCode(uint32_t account, const call_s_ipt_data* data, char* code, uint32_t size);

uint32_t CallServiceSCARetrieveCall(uint32_t call_id);
uint32_t CallServiceSCAInsertCall(uint32_t call_id);
uint32_t CallServiceAbbrDialCall(uint32_t call_id, uint32_t call_type, const char* abbreviation);
uint32_t CallServiceStartAttendConfByOneKey(uint32_t call_id, const char* access_code);
uint32_t CallServiceHuntGroupSign(uint32_t call_id, uint32_t sign_out, const char* group);
uint32_t CallServiceStartEmergencyCall(uint32_t call_id, const char* number);
uint32_t CallServiceStartCallWithAim(uint32_t call_id, uint32_t kind, const char* number);

// ---- Reactions to what happens to a call: the client's event, then the waiting services

// Rows of the stage table.
uint32_t CallServiceCheckIncomingCall(uint32_t call_id, const PA_S_CONNECTION_INFO* caller);  // 1: dealt with already
uint32_t CallServiceOnIncommingCall(uint32_t call_id, const PA_S_CONNECTION_INFO* caller);
uint32_t CallServiceOnOutgoingCall(uint32_t call_id);
uint32_t CallServiceOnConnectedCall(uint32_t call_id);
uint32_t CallServiceOnEndCall(uint32_t call_id, const PA_S_CALL_END_INFO* end);
uint32_t CallServiceOnDestroyCall(uint32_t call_id);
uint32_t CallServiceOnHoldCallResult(uint32_t call_id, uint32_t result);
uint32_t CallServiceOnUnholdCallResult(uint32_t call_id, uint32_t result);
uint32_t CallServiceHandleTerminalStateOnConnectedCall(uint32_t call_id);
uint32_t CallServiceHandleTerminalStateOnEndCall(uint32_t call_id);

// Asks the client to log in again as soon as no call is left.
void CallServiceRequestReloginAfterCalls();

// For calls/basic.
uint32_t CallServiceOnRingbackCall(uint32_t call_id, uint32_t parameter, const char* preset_message);
uint32_t CallServiceOnBldTransferCallResult(uint32_t call_id, uint32_t result);
uint32_t CallServiceOnBldTransferRecvSucRsp(uint32_t call_id);
uint32_t CallServiceOnAtdTransferCallResult(uint32_t call_id, uint32_t result);
uint32_t CallServiceOnMobileExtendlResult(uint32_t call_id, uint32_t result);
uint32_t CallServiceOnTransferToConfResult(uint32_t call_id, uint32_t result);
uint32_t CallServiceOnModifyCallResult(uint32_t call_id, uint32_t result);
uint32_t CallServiceOnBeAddVideoCallResult(uint32_t call_id);
uint32_t CallServiceOnSessionModified(uint32_t call_id, uint32_t parameter);
uint32_t CallServiceOnRecordResult(uint32_t call_id, uint32_t result);
uint32_t CallServiceOnUnrecordResult(uint32_t call_id, uint32_t result);
uint32_t CallServiceOnCallParkSuccess(uint32_t call_id);
uint32_t CallServiceOnCallParkInvalid(uint32_t id);
uint32_t CallServiceOnACBCallRequest(uint32_t account, const char* number);
uint32_t CallServiceOnACBCallTimeout(uint32_t account, const char* number);
uint32_t CallServiceOnIntercomBePickUp(uint32_t call_id);
uint32_t CallServiceOnTurnCallNotify(uint32_t account, const char* number, uint32_t indicate);
uint32_t CallServiceOnUpdateRemoteInfo(uint32_t call_id);
uint32_t CallServiceOnRTPChannalCreated(uint32_t call_id);
uint32_t CallServiceOnSRTPStatChanged(uint32_t call_id, uint32_t encrypted);

// For the protocol adapter's callback slots.
uint32_t CallServiceOnWMINotify(uint32_t account, uint32_t count, const PA_S_MSG_SUMMARY* summaries);
uint32_t CallServiceOnServerLinkOk(uint32_t value);
uint32_t CallServiceOn183Busy(uint32_t call_id, uint32_t value);
uint32_t CallServiceOnPickUpRemoteInfo(uint32_t call_id, const char* number, const char* name);
uint32_t CallServiceRecordInfoNotification(uint32_t account, uint32_t id, const PA_S_RECORD_INFO* record);
uint32_t CallServiceOnReportMultiPoint(uint32_t call_id);
// Of this side as a whole: 0 no call, 1 one call, 2 in a conference elsewhere, 3 joining two calls.
uint32_t CallServiceGetTerminalCallState();
uint32_t CallBasicOnHeadImgUpdateNotify(uint32_t id, const char* text);

uint32_t CallServiceUMMsgNotify(uint32_t account, const char* sender, const char* body);

// Type: 1 a telephone of the pickup group rings, others: it has stopped.
uint32_t CallBasicOnGroupRing(uint32_t account, const char* caller, const char* ringing, uint32_t type);
uint32_t CallServiceOnGroupRing(uint32_t account, const char* caller, const char* ringing, uint32_t pickup_type,
                                uint32_t parameter);
uint32_t CallServiceJointCmdReq(uint32_t account, uint32_t notice);  // no pairing beyond a logout

// ---- What the media engine tells

void CallServiceOnMediaNotice(const media::Notice& notice);  // hands it to one of these

uint32_t CallServiceQosNotify(uint32_t session, const media::QosFigures& figures);
uint32_t CallServiceAudioSchemeChangeNtf();
uint32_t CallServiceSetConfreeState(uint32_t session, uint32_t talks);

// The devices behind a terminal that is connected over the network may have changed.
uint32_t CallServiceGetVMTCChanged();
void CallServiceSetVMTCChanged(uint32_t changed);

// A changed setting reaches the pictures of running calls.
uint32_t CallBasicSetVideoIndex(uint32_t camera);
uint32_t CallBasicDoAuxDynamicClarityOrFluencyPolicy();

// ---- The network has come back

struct CALL_S_IF_INFO {
    uint32_t family;      // 0 IPv4
    uint8_t address[16];  // network order
    uint32_t mask, gateway;
    uint8_t prefix_length;  // IPv6
};
uint32_t CallServiceSCAProcessNetConnected();
uint32_t CallServiceUpdateLocalIP2H323(const CALL_S_IF_INFO* interface);
void CallServerAddrToStr(uint32_t address, char* text, uint32_t size);

// ---- A conference control beside this client may drive calls; these stay hidden from the client

void CallServiceSetConfCtrlFlag(uint32_t on);
uint32_t CallServiceGetConfCtrlFlag();
void CallServiceSetTransToConfCallID(uint32_t call_id);
void CallServiceClearTransToConfCallID();
uint32_t CallServiceIsTransToConfCall(uint32_t call_id);
void CallServiceClearAccessConfCallID();
uint32_t CallServiceIsAccessConfCall(uint32_t call_id);

// ---- The three-party conference on this side

uint32_t CallServiceCreateLocalConf(uint32_t call_id);
uint32_t CallServiceJoinLocalConf(uint32_t call_id);
uint32_t CallServiceDropLocalConferee(uint32_t call_id);
uint32_t CallServiceHoldLocalConf();
uint32_t CallServiceUnHoldLocalConf();
uint32_t CallServiceEndLocalConf();
uint32_t CallBasicGetLocalConfInfo(call_s_confer_local_info* info);
uint32_t CallBasicMuteLocalConferee(uint32_t call_id);
uint32_t CallBasicUnMuteLocalConferee(uint32_t call_id);
uint32_t CallBasicMuteLocalSelf(uint32_t call_id);
uint32_t CallBasicUnMuteLocalSelf(uint32_t call_id);

// For the basic calls.
uint32_t CallBasicCallIsInLConf(uint32_t call_id);       // 1: a member
uint32_t CallBasicIsNeedToModifyCall(uint32_t call_id);  // 0: a member is held in the media engine alone
uint32_t CallBasicJoinLocalConf(uint32_t call_id);
uint32_t CallBasicDropLocalConfree(uint32_t call_id);
uint32_t CallBasicUnHoldLocalConfCall(CallIDList* held);
void CallBasicSetLocalConfState(uint32_t event, uint32_t call_id);
uint32_t CallBasicLocalConfPendingReplace(uint32_t replaced_call, uint32_t replacing_call);
uint32_t CallBasicLocalConfReplaceFinish(uint32_t replaced_call, uint32_t replacing_call);

// ---- Conference data that a call carries

uint32_t CallBasicIsServerConfCall(uint32_t call_id);
uint32_t CallBasicSetOneKeyToConf(uint32_t call_id);
uint32_t CallBasicSetConfParam(uint32_t call_id, const CALL_S_CONF_PARAM* parameters);

// ---- Pictures of a call

// What one call may offer, kinds 0 to 9.
uint32_t CallServiceSetSpecifiedCallCap(uint32_t call_id, uint32_t protocol, uint32_t kind,
                                        std::span<const std::byte> value);

}  // namespace zan
