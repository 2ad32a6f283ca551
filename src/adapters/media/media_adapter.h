// Tones, ring, volumes, devices, recordings and the media engine's settings, in the words of the rest of the service.
//
// For the call thread. A result is 0, 1 for a wrong argument, or what the media engine answered.
#pragma once

#include <array>
#include <cstdint>

#include "platform/media/channel_record.h"
#include "platform/media/media_notices.h"
#include "zan_call/config_records.h"

struct CALL_S_VIDEO_CONTROL;
struct call_s_audio_eq_config;
struct call_s_hardware_params;
struct call_s_video_orient;
struct call_s_video_render_info;

namespace zan {

// From then on call control hears the engine's notices, on the call thread.
using NoticeListener = void (*)(const media::Notice& notice);
uint32_t mprocRegNotifyCallback(NoticeListener call_control);

// ---- Signal tones and ring. A sender names who started a sound, 0 whoever it was; 0 and 1 are flags.

enum SignalTone : uint32_t {
    tone_none = 0,
    tone_busy = 1,
    tone_ringback = 2,
    tone_dial = 3,
    tone_call_waiting = 4,
    tone_tip = 5,
    tone_warning = 6,
    tone_leave = 7,
    tone_forwarded = 8,
    tone_digit_0 = 9,  // then 1 to 9, *, #, A to D, flash
    tone_flash = 25,
    tone_count = 26,
};
uint32_t MprocPlaySignalTone(uint32_t tone, uint32_t repeat, uint32_t sender, uint32_t to_conference);
uint32_t MprocStopSignalTone(uint32_t sender);
uint32_t MprocStopSignalToConf();
uint32_t MprocPlayRing(const char* file, uint32_t sender);
uint32_t MprocStopRing(uint32_t sender);
uint32_t mprocSendDtmfSignal(uint32_t session, uint32_t tone, uint32_t as_event);
uint32_t MprocSetSignalParam(const CALL_S_CFG_SIGNAL_VALUE* signal);

// ---- Volumes (0 to 100) by audio direction: 0 loudspeaker, 1 bluetooth, 2 earpiece, 3 headset, 4 HDMI, 5 USB, 6 ring

using VolumeMap = std::array<uint16_t, 101>;

uint32_t MprocSetVolume(uint32_t direction, uint32_t level);
uint32_t MprocSetVoiceValue(const CALL_S_CFG_VOICE_VALUE* volumes);
uint32_t MprocSetVolumeMap(uint32_t direction, VolumeMap* map, uint32_t set);
uint32_t MprocSetVolumeMapStr(uint32_t direction, const char* text);
uint32_t MprocGetVolumeMapStr(uint32_t direction, char* text);  // 256 characters
uint32_t MprocSetInVolume(uint32_t input, uint32_t level);
uint32_t MprocGetInVolume(uint32_t input, uint32_t* level);
uint32_t MprocSetAudioDeviceInGain(float gain);
uint32_t MprocGetAudioDeviceInGain(float* gain);
uint32_t MprocSetAudioDeviceOutGain(float gain);
uint32_t MprocGetAudioDeviceOutGain(float* gain);
uint32_t MprocGetMicInputLevel(uint32_t* level);
uint32_t MprocGetSpeakOutputLevel(uint32_t* level);
uint32_t MprocGetMicInputValume(uint32_t* volume);
uint32_t MprocGetSpeakOutputValume(uint32_t* volume);

// ---- Mutes (session 0: all)

uint32_t MprocSetMicMute(uint32_t on, uint32_t session);
uint32_t MprocSetSpeakMute(uint32_t on, uint32_t session);
uint32_t MprocSetMicDevMute(uint32_t on);
uint32_t MprocSetSpkDevMute(uint32_t on);
uint32_t MprocSetWaveoutMute(uint32_t on);
uint32_t MprocGetMicDevMute(uint32_t* on);
uint32_t MprocGetSpkDevMute(uint32_t* on);
uint32_t MprocGetWaveoutMute(uint32_t* on);

// ---- Routes and devices

enum AudioRoute : uint32_t {
    route_loudspeaker = 1,
    route_bluetooth = 2,
    route_earpiece = 3,
    route_headset = 4,
    route_hdmi = 6,
    route_usb = 7,
    CALL_E_AUD_DEV_ROUTE_MAX = 8,
};
uint32_t MprocSetAudioOutDirection(uint32_t route);
uint32_t MprocSetAudioInDirection(uint32_t route);
uint32_t MprocSetInputAudioIndex(uint32_t device);
uint32_t MprocSetOutputAudioIndex(uint32_t device);
uint32_t MprocSetMobileAudioRoute(uint32_t route);
uint32_t MprocGetMobileAudioRoute(uint32_t* route);
uint32_t MprocAudioPreview(uint32_t microphone, uint32_t loudspeaker);
uint32_t MprocStopAudioPreview();
uint32_t MprocGetAudioMode(uint32_t* mode);
uint32_t Mproc_EnableAudioEngine(uint32_t on);

// ---- Voice processing

uint32_t MprocSetAudioAnrAecAgc(uint32_t noise_reduction, uint32_t echo_cancelling, uint32_t gain_control);
uint32_t Mproc_SetVadFlag(uint32_t on);
uint32_t Mproc_SetAudioIsToUseRedPt(uint32_t on);
uint32_t MprocSetEqParams(uint32_t direction, const call_s_audio_eq_config* equalizer);
// The same in the engine and kept, with the volume steps and microphone volume that belong to it.
uint32_t set_equalizer(uint32_t direction, const call_s_audio_eq_config& equalizer);
uint32_t get_equalizer(uint32_t direction, uint32_t params_direction, call_s_audio_eq_config* equalizer);
uint32_t MprocSetPresetEqParams(uint32_t preset);  // 0 to 3

struct MediaPayloadTypes {
    uint32_t dtmf_mode = 0;
    uint32_t dtmf = 0;
    uint32_t ilbc = 0;
    uint32_t ilbc_mode = 0;
    uint32_t aac_ld = 0;
    uint32_t g7221 = 0;
    uint32_t g7222 = 0;
};
uint32_t MprocSetMediaPTParam(const MediaPayloadTypes* types);
uint32_t MprocGetMediaPTParam(MediaPayloadTypes* types);

// ---- Recording, playing and testing devices

uint32_t MprocStartRecord(uint32_t session, const char* file, const CALL_S_CFG_RECORD_FILE* format, uint32_t video);
uint32_t MprocStopRecord(uint32_t session);
uint32_t MprocStartPlay(uint32_t loops, const char* file, uint32_t file_kind, uint32_t option_a, uint32_t option_b,
                        uint32_t* play_handle);
uint32_t MprocStopPlay(uint32_t play_handle);
uint32_t MprocStartTcPlay(uint32_t sound, uint32_t* play_handle);

struct DevicePlayTest {
    uint32_t volume = 0;      // tenths
    uint32_t clock_rate = 0;  // kHz
    uint32_t unused = 0;
    uint32_t sound_channel = 0;  // 0 to 2, others: as it is
};
uint32_t MprocEqptTest_StartRecord(uint32_t device, uint32_t sample_rate);  // a device is an AudioRoute
uint32_t MprocEqptTest_StopRecord();
uint32_t MprocEqptTest_StartPlay(uint32_t device, const DevicePlayTest* test);
uint32_t MprocEqptTest_StopPlay();

struct TerminalIpAddress {
    uint32_t type = 0;
    uint32_t address = 0;  // network order
    uint32_t further[8] = {};
};
uint32_t MprocGetTCIpAddr(TerminalIpAddress* address);
uint32_t MprocGetTCLog();

// ---- Transport

uint32_t MprocSetRTPPortRange(uint32_t minimum, uint32_t maximum);
uint32_t MprocSetVideoRTPPortRange(uint32_t minimum, uint32_t maximum, uint32_t data);
uint32_t MprocSetAudioDscp(uint32_t dscp);
uint32_t MprocSetVideoDscp(uint32_t dscp, uint32_t data);
uint32_t MprocSetLoosePortNego(uint32_t on);
uint32_t Mproc_SetLooseIPNego(uint32_t on);
uint32_t MprocSetRtpRedirectInterval(uint32_t interval);
uint32_t MprocSetRtpKeepAliveInterval(uint32_t interval);
uint32_t MprocSetRtpBWLimitMode(uint32_t mode);
uint32_t MprocSetSporadicAntiPkt(uint32_t on);
uint32_t MprocSetSecCloseTime(uint32_t time);
uint32_t Mproc_SetMediaFirewallMode(uint32_t mode);

// ---- Video; `data` chooses the presentation

uint32_t MprocSetForceIdrInfo(uint32_t value);
uint32_t MprocSetVideoHDAccelerate(const CALL_S_CFG_HD_ACCELERATE* switches, uint32_t data);
uint32_t MprocSetVideoARS(const CALL_S_CFG_ARS* ars, uint32_t data);
uint32_t MprocSetVideoKeyFrameInterval(uint32_t interval, uint32_t data);
uint32_t MprocSetArqLatency(uint32_t latency, uint32_t data);
uint32_t MprocSetVideoMtu(uint32_t mtu);
void MprocSetMultiSliceMode(uint32_t mode);
uint32_t MprocSetVideoCapRotateCtrlMode(uint32_t mode);
uint32_t MprocSetVideoNetLossRate(uint32_t rate, uint32_t data);
uint32_t MprocSetVideoFecRate(const CALL_S_CFG_FEC_RATE* rate);
uint32_t MprocSetVideoDataRate(const CALL_S_CFG_DATA_RATE* rate, uint32_t data);
void MprocSetVideoClarityFluencyPolicy(uint32_t data, uint32_t policy);
uint32_t Mproc_SetVideoEncResizeMode(uint32_t session, uint32_t mode);
uint32_t Mproc_EnableUpDownSpeed(uint32_t on);

uint32_t MprocSetVideoIndex(uint32_t session, uint32_t camera);
uint32_t MprocSetVideoOrient(uint32_t session, uint32_t camera, const call_s_video_orient* orient);
uint32_t MprocSetVideoCaptureFile(uint32_t session, const char* file);
uint32_t MprocSetVideoImage(const char* file);
uint32_t MprocSetVideoCaptureRotation(uint32_t session, uint32_t camera, uint32_t rotation);
uint32_t MprocSetVideoDisplayRotation(uint32_t session, uint32_t window, uint32_t rotation);
uint32_t MprocSetVideoRenderInfo(uint32_t session, uint32_t local_render, uint32_t remote_render,
                                 const call_s_video_render_info* render);
uint32_t MprocSetVideoControl(uint32_t session, const CALL_S_VIDEO_CONTROL* control);
uint32_t MprocSetHardwareParams(const call_s_hardware_params* params);
uint32_t MprocGetHardwareParams(call_s_hardware_params* params);
uint32_t MprocSetDataFunc(void* capture_function);

// The sizes that settings name by number, 1 to 24; null for others.
struct VideoFormat {
    uint32_t width;
    uint32_t height;
    const char* name;
};
const VideoFormat* mprocGetVideoFormatInfo(uint32_t format);
// level_idc; 31 when nothing fits
uint16_t mprocGetH264LevelByFormat(uint32_t format, uint32_t frame_rate, uint32_t* frame_size);
// Fits the picture that is sent to the largest one that the far end takes.
void MprocModifyTxVideoPixSizeByFS(media::VideoParams* video);

}  // namespace zan
