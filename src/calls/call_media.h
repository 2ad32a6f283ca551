// The sound and picture of calls: their session in the media engine, what they offer, what was agreed, and the channels
// that carry it.
//
// For the call thread. A result is 0 or one of zan_call/errors.h.
#pragma once

#include "calls/call_record.h"
#include "platform/media/media_api.h"
#include "platform/sip/sip_records.h"
#include "zan_call/media_records.h"

namespace zan {

struct PA_S_CAP_RESULT;

// ---- The media engine as a whole

uint32_t CallBasicMediaInit(uint32_t video_enabled);
uint32_t CallBasicMediaUninit();
uint32_t CallBasicConfigMedia(uint32_t account);  // hands the account's settings over; always 0
uint32_t CallBasicLoadAudioExCap(uint32_t account);
uint32_t CallBasicLoadVideoExCap(uint32_t account);
uint32_t CallBasicSetMOSTime(uint32_t account);
uint32_t CallBasicSetQosInfo(uint32_t account);
uint32_t CallBasicSetIPCHandle(uint32_t handle);

// What single settings and requests switch.
uint32_t CallBasicSetUsePacketMode(uint32_t mode);
uint32_t CallBasicSetAudioIsToUseRedPt(uint32_t on);
uint32_t CallBasicSetToUseRedPtSwitch(uint32_t account);
uint32_t CallBasicSetDelayedPktMode(uint32_t on);
uint32_t CallBasicSetReDecMode(uint32_t on);
uint32_t CallBasicSetH263PlusAuxEncFmt(uint32_t on);
uint32_t CallBasicSetVideoResizeMode(uint32_t call_id, uint32_t mode);
uint32_t CallBasicSetIFrameMethod(uint32_t method);
uint32_t CallBasicSetFluidControl(uint32_t on);
uint32_t CallBasicSetH460Type(uint32_t type);
uint32_t CallBasicSetKeepAliveParamOfH460Client(uint32_t call_id, uint32_t media_type, uint32_t direction,
                                                uint32_t time, uint32_t payload_type, const void* address);
uint32_t CallBasicSetReceiveMultiplexModeOfSendRtpEntry(uint32_t call_id, uint32_t media_type, uint32_t mode,
                                                        uint32_t id);

// ---- A call's session

uint32_t CallBasicCreateMediaSession(uint32_t call_id);
void CallBasicDeleteMediaSession(uint32_t call_id);
void close_session(CALL_S_BASIC_CALL& call);  // undoes its creation

// Address type: 0 IPv4, 1 IPv6.
uint32_t CallBasicGetLocalMediaAddr(uint32_t address_type, uint32_t media_type, media::MediaAddress* address);
// In: the address' type; out: the address and the ports to offer. Untouched when there is none.
uint32_t CallBasicGetRTPRecvPort(uint32_t call_id, uint32_t media_type, uint32_t direction, uint32_t converged,
                                 SIP_S_IP_ADDR* address, uint16_t* rtp_port, uint16_t* rtcp_port);
uint32_t CallBasicGetRTCPSendPort(uint32_t call_id, uint32_t media_type, uint32_t direction, uint32_t converged,
                                  uint32_t address_type, uint16_t* rtcp_port);
// The call's media addresses as texts of 40 characters.
uint32_t CallBasicGetCurIPAddr(uint32_t call_id, uint32_t unused, char* local, char* remote);
// 4 both, 1 send, 2 receive, 0 inactive
uint32_t CallBasicGetMediaSendMode(uint32_t call_id, uint32_t* audio, uint32_t* video, uint32_t* data);
void tell_media_address(const CALL_S_BASIC_CALL& call);  // to the client, with the engine's version
uint32_t CallBasicUpdateLocalSrtpKey(uint32_t call_id);
uint32_t CallBasicGetMultiSliceMode(const CALL_S_BASIC_CALL* call);

// ---- What it offers

struct CALL_S_CAP_CONTROL {
    uint32_t bSetVideo = 0;
    uint32_t bUpdateSrtp = 0;  // make a new key
    uint32_t bVideoAdded = 0;  // an add-video request has just been accepted
};
void CallBasicCopyGlobalMediaCap(uint32_t call_id);  // when the call is created
uint32_t CallBasicSetLocalCaps(uint32_t call_id, const CALL_S_CAP_CONTROL* control);
uint32_t callBasicResetBfcpCapByConfig(CALL_S_BASIC_CALL* call);

// ---- What was agreed

uint32_t CallBasicOnCapCmpResult(uint32_t call_id, PA_S_CAP_RESULT* result);

// ---- Channels

// The signalling wants them opened or closed as a whole ...
uint32_t CallBasicOnOpenChannel(uint32_t call_id);
uint32_t CallBasicOnCloseChannel(uint32_t call_id);
uint32_t CallBasicOnAutoOpenAuxChannel(uint32_t call_id);
// ... and then reports each one. Media types and directions are those of media::ChannelRecord.
uint32_t CallBasicOnLogicChanOpened(uint32_t call_id, const media::ChannelRecord* channel);
uint32_t CallBasicOnLogicChanUpdated(uint32_t call_id, const media::ChannelRecord* channel);
uint32_t CallBasicOnLogicChanClosed(uint32_t call_id, uint32_t media_type, uint32_t direction, uint32_t stop_only);
uint32_t CallBasicOnChanActive(uint32_t call_id, uint8_t media_type, uint32_t active);
uint32_t CallBasicCheckMediaChanParamsChange(uint32_t call_id, const media::ChannelRecord* channel);  // 1: reopen it
uint32_t CallBasicOnCryptoUpdated(uint32_t call_id, uint32_t media_type, uint32_t direction, uint32_t word,
                                  const media::CryptoRecord* crypto);
uint32_t CallBasicOnChanRxParamInd(uint32_t call_id, uint32_t word, const void* data);
uint32_t CallBasicOnAntilossCapNotify(uint32_t call_id, uint32_t stream_type, uint32_t direction, uint32_t method);
uint32_t CallBasicOnSetMultiplexMode(uint32_t call_id);

// Sets up a member of the local conference: mixed with the others, muted as it was.
uint32_t CallBasicSetAudioChanMix(CALL_S_BASIC_CALL* call);

// ---- Key frames and rates of pictures

uint32_t CallBasicIdrRequest(uint32_t call_id, uint32_t media_type, const uint32_t* operation);
uint32_t CallBasicOnRecvIdrReq(uint32_t call_id, uint32_t channel_type);
uint32_t CallBasicSendVideoIdr(uint32_t call_id, uint32_t media_type);
uint32_t CallBasicOnVideoFreezeReqNotify(uint32_t call_id);
uint32_t CallBasicForceCtrlVideo(uint32_t call_id, uint8_t code);
uint32_t CallBasicOnFlowCtrlReqNotify(uint32_t call_id, uint32_t channel_type, uint32_t rate);
uint32_t CallBasicOnFlowCtrlIndNotify(uint32_t call_id, uint32_t channel_type, uint32_t rate);
uint32_t CallBasicSendFlowCtrlReq(CALL_S_BASIC_CALL* call, uint32_t channel_type, uint32_t rate);
uint32_t CallBasicOnDecodeBandwidthChange(uint32_t call_id, uint32_t channel_type, uint32_t bandwidth);

// ---- Figures

uint32_t CallBasicGetSessionCapInfo(uint32_t call_id, CALL_S_SESSION_CAP_INFO* info);
uint32_t CallBasicGetAllMediaChanInfo(uint32_t call_id, CALL_S_MEDIA_CHAN_INFO* info);
uint32_t CallBasicGetActualChanInfo(uint32_t call_id, CALL_S_ACTUAL_CHAN_INFO* info);
uint32_t CallBasicGetAllMediaQosInfo(uint32_t call_id, CALL_S_MEDIA_QOS_INFO* info);
uint32_t CallBasicGetCurrentStateInfo(uint32_t call_id, CALL_S_CURRENT_STATE_INFO* info);
uint32_t CallBasicGetChannelInfo(uint32_t account, CALL_S_STREAM_INFO* info);  // of the account's current call
uint32_t CallBasicGetQosInfo(uint32_t call_id, media::QosFigures* qos);
uint32_t CallBasicCheckNeedToNotifyLastQosInfo(uint32_t call_id, media::QosFigures* qos, uint32_t* is_needed);
CALL_S_STATISTIC_QOS quality_report(uint32_t call_id, const media::QosFigures& figures);  // as the client gets them
uint32_t CallBasicGetVideoOrientType(uint32_t call_id, uint32_t* orient);

}  // namespace zan
