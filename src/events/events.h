// What the service tells its client. Every function posts one event and never waits; 0: it is on its way.
//
// A null record or text is refused. Where an event also names the call's account, the sender looks it up itself.
#pragma once

#include <cstdint>

#include "zan_call/event_records.h"

namespace zan {

struct PA_S_PRESENCE_LIST;

// ---- Start and diagnosis ----
uint32_t CALL_NotifyCallInitFinish(uint32_t result);  // kept for a client that registers later
uint32_t CALL_NotifyStartH323StackResult(uint32_t result);
uint32_t CALL_NotifySipPortChange(uint32_t port);
uint32_t CALL_NotifyNewConfig(uint32_t account, uint32_t data_type, const void* data, uint32_t length);

// ---- Accounts ----
// These two reach every registered client, not only the one that calls are shown to.
uint32_t CALL_NotifySipAccountInfo(const CALL_S_SIPACCOUNT_INFO* info);
uint32_t CALL_NotifyH323AccountInfo(const CALL_S_SIPACCOUNT_INFO* info);
uint32_t CALL_NotifyServerLinkOk(uint8_t server, uint32_t event);
uint32_t CALL_NotifyAuthorizeResult(uint32_t result);
uint32_t CALL_NotifyLogOut();
uint32_t CallServiceNotifyUiReloginRequest();
uint32_t CALL_InfoForceUnreg(uint32_t account, const CALL_S_FORCE_UNREG_INFO* info);
uint32_t CALL_NotifySipAuthType(uint32_t account, uint32_t type);
uint32_t CALL_NotifyNewServiceRightD(uint32_t account, const char* caller, uint32_t line);
uint32_t CALL_NotifyAutoGkInfo(const CALL_S_GK_ADDR* gatekeeper);
uint32_t CALL_NotifyAltGkInfo(uint32_t count, const CALL_S_GK_ADDR* gatekeepers);
uint32_t CALL_NotifyUnSupportedConvene(uint32_t account, uint32_t flag);

// ---- Subscriptions ----
uint32_t CALL_NotifyOnlineState(uint32_t account, const PA_S_PRESENCE_LIST* list);
uint32_t CALL_NotifyOnlineSubResult(uint32_t account, uint32_t result);
uint32_t CALL_NotifyBlfSubResult(uint32_t account, const char* text, uint32_t result);
uint32_t CALL_NotifyRlsSubResult(uint32_t account, uint32_t result);
uint32_t CALL_NotifyNetAddress(uint32_t account, uint32_t count, const CALL_S_NET_ADDRESS* addresses);
uint32_t CALL_NotifyAccessNum(uint32_t account, const CALL_S_ACCESS_NUM* number);
uint32_t CALL_NotifyVmrInfo(uint32_t account, const CALL_S_VMR_INFO* room);
uint32_t CALL_NotifyConfListInfo(uint32_t account, const CALL_S_CONF_LIST_INFO* list);
uint32_t CALL_NotifyMessageWait(uint32_t account, const CALL_S_MSG_WAIT_INFO* messages);
uint32_t CALL_NotifyUMMsg(uint32_t account, const CALL_S_UM_MSG* message);
uint32_t CALL_NotifyMeetingMsg(uint32_t account, const CALL_S_MEETING_MSG* message);
uint32_t CALL_NotifyVoiceMailSubResult(uint32_t account, uint32_t failed);
uint32_t CALL_NotifyHeadImgUpdate(uint32_t id, const char* text);

// ---- Shared lines ----
uint32_t CALL_NotifySCASubResult(uint32_t account, uint32_t is_subscribe, uint32_t result);
uint32_t CALL_NotifyLineSeizeResult(uint32_t account, uint32_t line, uint32_t is_seize, uint32_t failed);
uint32_t CALL_NotifyCallInfoState(const CALL_S_SCA_LINE_INFO* lines, uint32_t count);

// ---- Calls ----
uint32_t CALL_NotifyStarCallResult(uint32_t call_id, uint32_t result);
uint32_t CALL_NotifyIncommingCall(uint32_t call_id, const CALL_S_CALL_INFO* info);
uint32_t CALL_NotifyOutgoingCall(uint32_t call_id, const CALL_S_CALL_INFO* info);
uint32_t Call_NotifyRingbackState(uint32_t call_id, const CALL_S_CALL_INFO* info, uint32_t ringback);
uint32_t CALL_NotifyCallStateChange(uint32_t call_id, uint32_t event, const CALL_S_CALL_INFO* info);
uint32_t CALL_NotifyLocalEndCallResult(const CALL_S_CALL_INFO* info);
uint32_t CALL_NotifyCallReinvited(uint32_t call_id, uint32_t hold_type, const CALL_S_CALL_INFO* info);
uint32_t CALL_NotifyUpdateRemoteInfo(uint32_t call_id, const CALL_S_CALL_INFO* info);
uint32_t CALL_NotifySessionModified(uint32_t call_id, const CALL_S_CALL_INFO* info, uint32_t hold_type);
uint32_t CALL_NotifyEndCallFailed(uint32_t call_id, uint32_t error);
uint32_t CALL_NotifyDivertFailed(uint32_t call_id, uint32_t error);
uint32_t CALL_NotifyOneKeyToWMFailed(uint32_t call_id, uint32_t error);
uint32_t CALL_NotifyReferNotify(uint32_t call_id);
uint32_t CALL_NotifyDialoginfo(uint32_t call_id, const CALL_S_DIALOG_INFO* info);
uint32_t CALL_NotifyTeminalCallState(uint32_t before, uint32_t after);
uint32_t CALL_Notify183Busy(uint32_t call_id, uint32_t value);
uint32_t CALL_NotifyCallSRTPStat(uint32_t call_id, uint32_t is_srtp);
uint32_t CALL_NotifyPinCodeConnection(uint32_t call_id, uint32_t valid);
uint32_t CALL_NotifyPinCodeResult(uint32_t call_id, uint32_t event);
uint32_t CALL_NotifyCallAcceptRmtCtrl(uint32_t call_id, uint32_t is_remote_control);
uint32_t CALL_NotifyImsFoward(uint32_t account, uint32_t call_id, const CALL_S_HISTORY_INFO* history);
uint32_t CALL_NotifyImsConfJoinInd(uint32_t call_id);
uint32_t CALL_NotifyRecvNullTcs(uint32_t call_id);
uint32_t CALL_NotifyPayingSiteInd(uint32_t call_id);

// ---- Telephone services ----
uint32_t CALL_NotifySetIPTServiceResult(uint32_t account, uint32_t service_type, uint32_t failed,
                                        const CALL_S_IPT_RESULT* result);  // may be null
uint32_t CALL_NotifySetIPTSrvBatchResult(uint32_t service_type, const uint32_t* results, uint32_t count,
                                         const char* receiver);
uint32_t CALL_NotifySetServiceResult(uint32_t p1, uint32_t event, const call_s_ipt_data* data, uint32_t p2);
uint32_t CALL_NotifySwitchDNDResult(uint32_t event, const char* receiver, uint32_t p1, uint32_t p2, uint32_t p3);
uint32_t CALL_NotifyForwardResult(const CALL_S_FORWARD_RESULT* result);
uint32_t CALL_NotifyACBCallInfo(uint32_t account, uint32_t event, const char* number);
uint32_t CALL_NotifyACBCallState(uint32_t account, const char* number, uint32_t timed_out, uint32_t value);
uint32_t CALL_NotifyACBCallSubResult(uint32_t account, const char* number, uint32_t failed);
uint32_t CALL_NotifyACBFullNumber(uint32_t call_id, const char* number);
uint32_t CALL_NotifyGroupRing(uint32_t account, const char* caller, const char* ringing, uint32_t indicate,
                              uint32_t p3);
uint32_t CALL_NotifyPickUpRemoteInfo(uint32_t call_id, const CALL_S_REMOTE_PARTY* party);
uint32_t CALL_NotifyCallParkSuccess(uint32_t call_id);
uint32_t CALL_NotifyCallParkInvalid(uint32_t call_id, uint32_t event);
uint32_t CALL_NotifyTurnCall(uint32_t account, const char* number, uint32_t indicate);
uint32_t CALL_NotifyIntercomNumber(uint32_t account, const char* number);
uint32_t CALL_NotifyRecordResult(uint32_t event, uint32_t id, uint32_t id_type);
uint32_t CALL_NotifyRecordInfo(uint32_t p1, uint32_t p2, uint32_t event, const CALL_S_RECORD_INFO* info);

// ---- Video and presentation ----
uint32_t CALL_NotifyRtpCreated(uint32_t call_id, uint32_t value);
uint32_t CALL_NotifyAddVideo(uint32_t call_id);
uint32_t CALL_NotifyDelVideo(uint32_t call_id);
uint32_t CALL_NotifyModifyVideoResult(uint32_t call_id, uint32_t result, uint32_t is_video, uint32_t video_result);
uint32_t CALL_NotifyRereshView(uint32_t call_id, uint32_t media_type, uint32_t view_event);
uint32_t CALL_NotifyDecodeSuccess(uint32_t call_id, uint32_t media_type);
uint32_t CALL_NotifyVideoOperation(uint32_t call_id, uint32_t operation, uint32_t render, uint32_t type);
uint32_t CALL_NotifyVideoFramesizeChange(uint32_t is_data, uint32_t call_id, uint32_t width, uint32_t height);
uint32_t CALL_NotifyDataReady(uint32_t call_id, uint32_t is_ready);
uint32_t CALL_NotifyDataStopped(uint32_t call_id, uint32_t is_send);
uint32_t CALL_NotifyOpenLogicChannel(uint32_t call_id, const CALL_S_LOGIC_CHANNEL_INFO* channel);

// ---- Quality ----
uint32_t CALL_NotifySessionCodec(uint32_t call_id, uint8_t media_type, uint8_t codec_type, const char* name);
uint32_t CALL_NotifyNetQualityChange(uint32_t call_id, uint32_t error, uint32_t level);
uint32_t CALL_NotifyStatisticNetInfo(uint32_t call_id, uint32_t lost, uint32_t delay, uint32_t jitter);
uint32_t CALL_NotifyStatisticMos(uint32_t call_id, uint32_t mos);
uint32_t CALL_NotifyStatisticQos(uint32_t call_id, const CALL_S_STATISTIC_QOS* qos);
uint32_t CALL_NotifyStatisticLocalQos(uint32_t call_id, const CALL_S_LOCAL_QOS_INFO* qos);
uint32_t CALL_NotifyQosBaseInfo(uint32_t call_id);
uint32_t CALL_NotifyVideoStatisticNetInfo(uint32_t call_id, const CALL_S_NET_INFO* info);
uint32_t CALL_NotifyVideQuality(uint32_t call_id, uint32_t level, uint32_t error);
uint32_t CALL_NotifyNoStreamTime(uint32_t call_id, uint32_t seconds);
uint32_t Call_NotifyReportServerAudioNetInfo(uint32_t call_id, const CALL_S_SERVER_AUDIO_NETINFO* info);
uint32_t CALL_NotifyVqmDiagnosesReport(uint32_t id, uint32_t a, uint32_t b);

// ---- Sound devices ----
uint32_t CALL_NotifyMobileRouteChange(uint32_t account, uint32_t route);
uint32_t CALL_NotifyAudioEndPlayFile(uint32_t handle);
uint32_t CALL_NotifySpkVolumeChange(uint32_t volume);
uint32_t CALL_NotifyMicVolumeChange(uint32_t volume);
uint32_t CALL_NotifySpkMuteChange(uint32_t is_mute);
uint32_t CALL_NotifyMicMuteChange(uint32_t is_mute);
uint32_t CALL_NotifyMicMuteState(uint32_t call_id, uint32_t is_mute);
uint32_t CALL_NotifyAudioUnitInit();
uint32_t CALL_NotifySetInDeviceErr();
uint32_t CALL_NotifySetOutDeviceErr();
uint32_t CALL_NotifyAudioInputDeviceChange();
uint32_t CALL_NotifyAudioOutputDeviceChange();
uint32_t Call_NotifyAudioSchemeChangeToWMM();
// Ten devices of a kind fit into the event.
uint32_t CALL_NotifyAudioIODeviceChange(uint8_t input_count, uint8_t output_count, const CALL_S_DEVICE_ENTRY* inputs,
                                        const CALL_S_DEVICE_ENTRY* outputs);
uint32_t CALL_NotifyVideoCaptureDeviceChange(uint32_t call_id, uint8_t count, const CALL_S_DEVICE_ENTRY* devices,
                                             uint32_t is_device_lost);
uint32_t CALL_NotifyDeviceStatusChange(uint32_t kind, uint32_t status);
uint32_t CALL_NotifyVolumeScaleNotify(uint32_t id, uint32_t value, float scale);
uint32_t CALL_NotifyVMTCVerInfo(uint32_t version);
uint32_t CALL_NotifyVMTCDisConnect(uint32_t value);
uint32_t CALL_NotifyVMTCConnect(uint32_t value);

// ---- The conference of three on this machine ----
uint32_t CALL_NotifyLocalConfStateChange(uint32_t event, uint32_t call_id, const call_s_confer_local_info* info);
uint32_t CALL_NotifyLocalConfreeStateChange(uint32_t event, const call_a_conferee_info* conferee);

// ---- Server conferences ----
uint32_t CALL_NotifyServerConfOperateResult(uint32_t event, uint32_t conference, uint32_t result, const void* data,
                                            uint32_t length);
uint32_t CALL_NotifyOneKeyToConfResult(uint32_t call_id, uint32_t result, uint32_t media_type, uint32_t topology);
uint32_t CALL_NotifyServerConfRefreshList(uint32_t conference, uint32_t count, uint32_t p3,
                                          const CALL_S_CONF_MEMBER* members);
uint32_t CALL_NotifyTransferToConfResult(uint32_t conference, uint32_t call_id, uint32_t result);

// ---- A PC and a desk phone on one account ----
uint32_t CALL_NotifyJointCmdEx(uint32_t account, uint32_t event, uint32_t p2, const CALL_S_JOINT_CMD_INFO* command);

}  // namespace zan
