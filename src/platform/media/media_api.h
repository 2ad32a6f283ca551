// The media engine: everything about sound and picture that the rest of the service may ask for.
//
// Every operation answers 0 or an error of the engine. They may be called from any thread, never wait for the network
// or a device, and copy what they are given. What isn't built yet answers not_built; its settings are kept.
//
// Without a microphone silence goes in, and what would be heard is taken at the pace of a real device. Two variables
// of the environment, read at MEDIA_Init, stand in for the hardware, for tests and demonstrations:
//   ZAN_CALL_AUDIO_IN   tone:440 (a steady tone in Hz), file:/path.wav (any sound file, over and over), none (silence,
//                       also where a microphone exists)
//   ZAN_CALL_AUDIO_OUT  file:/path.wav (receives what the loudspeaker would play), none
#pragma once

#include "platform/media/channel_record.h"
#include "platform/media/media_figures.h"
#include "platform/media/media_notices.h"
#include "platform/media/media_settings.h"

namespace zan::media {

enum Error : uint32_t {
    done = 0,
    bad_parameter = 0x8003001,
    not_started = 0x8003002,
    no_session = 0x8003003,
    no_port = 0x8003004,     // every pair of the configured range is in use
    no_channel = 0x8003005,  // not open, or opened the other way round
    no_codec = 0x8003006,
    no_key = 0x8003007,  // SRTP was agreed, but no usable key is there
    no_device = 0x8003008,
    no_file = 0x8003009,  // missing, unreadable or without sound
    no_playback = 0x800300A,
    not_built = 0x800300B,
    no_terminal = 0x800300C,
    already_running = 0x800300D,
    no_recording = 0x800300E,
};

}  // namespace zan::media

namespace zan {

// ---- start and stop
uint32_t MEDIA_SetLog(const media::LogRecord* log);
uint32_t MEDIA_SetSupportLog(const media::SupportLogRecord* log);
uint32_t MEDIA_Init(const media::StartRecord* start);
uint32_t MEDIA_Uninit();
uint32_t MEDIA_SetNotifyCallback(media::NotifyCallback callback, uintptr_t user);
uint32_t MEDIA_SetCoderHandlerActionCallback(media::CoderActionCallback callback);
uint32_t MEDIA_SetDecSuccCallback(media::DecoderSuccessCallback callback);
uint32_t MEDIA_SetVyreMTUCallBack(media::MtuCallback callback);
uint32_t MEDIA_SetExRenderFrameCallBack(media::FrameCallback local, media::FrameCallback remote,
                                        media::FrameCallback data);
uint32_t MEDIA_SetIpcHandle(uint32_t handle);
// Two texts of at most `size` bytes each: the engine's version and that of its codecs.
uint32_t MEDIA_GetVersion(char* engine, char* codecs, size_t size);
// `size` is the room in the buffer, then the length written.
uint32_t MEDIA_ExecDebugCommand(uint32_t command, uint32_t argc, const char* const* argv, char* buffer, uint32_t* size);

// ---- a call's session: its ports are bound when it is created and are its own until it is deleted
uint32_t MEDIA_CreateSession(uint32_t call_id, uint32_t is_h323, uint32_t rtp_redirection, uint32_t* session);
uint32_t MEDIA_DeleteSession(uint32_t session);
// In: family and text of the local address that will be offered (packets leave from it when it is one of this
// machine's); out: the ports. `media_type` 0 audio, 1 main video, 2 presentation.
uint32_t MEDIA_GetLocalAddr(uint32_t session, uint32_t media_type, media::MediaAddress* address);
uint32_t MEDIA_GetCurIPAddr(uint32_t session, media::MediaAddress* address);

// ---- channels
uint32_t MEDIA_OpenChannel(uint32_t session, const media::ChannelRecord* channel);
uint32_t MEDIA_UpdateChannel(uint32_t session, const media::ChannelRecord* channel);
uint32_t MEDIA_StartChannel(uint32_t session, uint32_t media_type, uint32_t direction);
uint32_t MEDIA_StopChannel(uint32_t session, uint32_t media_type, uint32_t direction);
uint32_t MEDIA_CloseChannel(uint32_t session, uint32_t media_type, uint32_t direction);
uint32_t MEDIA_GetChannelInfo(uint32_t session, media::ChannelInfo* channels);
// Keys may come before or after the channel is opened; `word` is reserved.
uint32_t MEDIA_SetCryptoInfo(uint32_t session, uint32_t media_type, uint32_t direction, uint32_t word,
                             const media::CryptoRecord* crypto);
// 1: a key was set that the channel was not opened with.
uint32_t MEDIA_IsChanSrtpInfoChanged(uint32_t session, uint32_t media_type, uint32_t direction);

// ---- hold, conference, loops (0 off, 1 on)
uint32_t MEDIA_SetSessionUpMix(uint32_t session, uint32_t on);    // the local voice towards the far end
uint32_t MEDIA_SetSessionDownMix(uint32_t session, uint32_t on);  // the far end on the loudspeaker
uint32_t MEDIA_SetMixAudio(uint32_t session, uint32_t on);        // member of the local conference
uint32_t MEDIA_SetConfMute(uint32_t session, uint32_t on);        // its voice leaves the conference
uint32_t MEDIA_SetRmtAudioLoop(uint32_t session, uint32_t on);    // the far end hears itself

// ---- figures
uint32_t MEDIA_GetSessAudioStatistic(uint32_t session, media::AudioStatistic* statistic);
uint32_t MEDIA_GetSessVideoStatistic(uint32_t session, uint32_t media_type, media::VideoStatistic* statistic);
uint32_t MEDIA_GetSessSvcVideoStatistic(uint32_t session, media::SvcVideoStatistic* statistic);
uint32_t MEDIA_GetRealTimeInfo(uint32_t session, media::RealTimeInfo* info);
uint32_t MEDIA_GetSessStatisticQos(uint32_t session, media::QosFigures* figures);
uint32_t MEDIA_CheckNeedLastQosNotify(uint32_t session, media::QosFigures* figures, uint32_t* is_needed);
uint32_t MEDIA_SetMosTime(uint32_t seconds);
uint32_t MEDIA_GetAudioCodec(uint32_t session, uint32_t size, char* name);

// ---- settings of the whole engine
uint32_t MEDIA_Config(const media::Config* config);
uint32_t MEDIA_SetAudioCaps(const media::AudioCaps* caps);
uint32_t MEDIA_SetVideoCaps(const media::VideoCaps* caps);
uint32_t MEDIA_SetSecondVideoCaps(const media::SecondVideoCaps* caps);
uint32_t MEDIA_GetAudioCaps(media::AudioAbilities* abilities);
uint32_t MEDIA_GetVideoCaps(media::VideoAbilities* abilities);
uint32_t MEDIA_GetSecondVideoCaps(media::SecondVideoAbilities* abilities);

// ---- devices, volumes, voice processing
uint32_t MEDIA_SetSpeakerVolume(const media::VolumeRequest* volume);
uint32_t MEDIA_SetMicVolume(const media::VolumeRequest* volume);
uint32_t MEDIA_GetMicVolume(media::VolumeRequest* volume);
uint32_t MEDIA_GetSpeakVolume(media::VolumeRequest* volume);
uint32_t MEDIA_GetMicInputLevel(media::VolumeRequest* level);
uint32_t MEDIA_GetSpeakOutputLevel(media::VolumeRequest* level);
// 1 microphone, 2 loudspeaker; the factor is 1.0 at first
uint32_t MEDIA_SetAudioVolumeScale(uint32_t direction, float scale);
uint32_t MEDIA_GetAudioVolumeScale(uint32_t direction, float* scale);
uint32_t MEDIA_SetOutputRoute(uint32_t route_mask);
uint32_t MEDIA_SetInputRoute(uint32_t route);
uint32_t MEDIA_SetAudioRoute(uint32_t route);
uint32_t MEDIA_GetAudioRoute(uint8_t* route);
uint32_t MEDIA_GetAudioMode(uint32_t* mode);
uint32_t MEDIA_SetOutSoundChannel(uint32_t channel);  // 0 both, 1 left, 2 right
uint32_t MEDIA_MediaEnableAudioEngine(uint32_t on);
uint32_t MEDIA_ExeCmdOperation(uint32_t command, const media::ProcessingCommand* processing);  // command 1
uint32_t MEDIA_ExeCmdOperation(uint32_t command, const uint32_t* mute);                        // commands 2 to 4
uint32_t MEDIA_GetMicDevMute(uint32_t* mute);
uint32_t MEDIA_GetSpkDevMute(uint32_t* mute);
uint32_t MEDIA_GetWaveoutMute(uint32_t* mute);
uint32_t MEDIA_SetEQParams(const media::Equalizer* equalizer);
uint32_t MEDIA_GetEQParams(media::Equalizer* equalizer);  // in: paramsdirection
uint32_t MEDIA_SetAecParams(const media::EchoCancellerParams* params);
uint32_t MEDIA_SetAudioPlayDelay(uint32_t milliseconds);
uint32_t MEDIA_SetJitBuf_Params(uint32_t minimum, uint32_t maximum, uint32_t interval);  // ms
uint32_t MEDIA_SetNetAte(uint32_t level);
uint32_t MEDIA_SetNetATE_Params(const std::array<uint32_t, 9>* params);
uint32_t MEDIA_SetOpenSLESMode(uint32_t mode);
uint32_t MEDIA_SetAudioIsToUseRedPt(uint32_t on);

// ---- files, tones, recordings, tests; the end of a file comes as the notice FileEnded
uint32_t MEDIA_PlayFile(media::PlayRequest* request);
uint32_t MEDIA_EndPlayFile(uint32_t play_handle, uint32_t flag);  // 0 also when it has ended by itself
uint32_t MEDIA_StartRecord(const media::RecordRequest* request);
uint32_t MEDIA_StopRecord(const media::RecordRequest* request);
uint32_t MEDIA_Redial(const media::DigitRequest* request);
uint32_t MEDIA_AudioPreview(media::AudioPreview* preview);
uint32_t MEDIA_EndAudioPreview(uint32_t session);

// ---- the client's frame callbacks, for notices 100 to 102
uint32_t MEDIA_DoAudioCallBack(uint32_t first, uint32_t second, const std::vector<uint8_t>& data);
uint32_t MEDIA_DoVideoCallBack(uint32_t first, uint32_t second, const std::vector<uint8_t>& data);
uint32_t MEDIA_DoSecondVideoCallBack(uint32_t first, uint32_t second, const std::vector<uint8_t>& data);

// ---- video
uint32_t MEDIA_VideoControl(const media::VideoControl* control);  // see VideoControl
uint32_t MEDIA_VideoPreview(media::VideoPreview* preview);
uint32_t MEDIA_EndVideoPreview(uint32_t session);
uint32_t MEDIA_GetLocalResolution(uint32_t* width, uint32_t* height);  // of the camera's newest picture
uint32_t MEDIA_GetCaptureCaps(media::CaptureCaps* caps);
uint32_t MEDIA_SetVideoMute(uint32_t on);
uint32_t MEDIA_SendIdr(uint32_t session, uint32_t media_type);
uint32_t MEDIA_FreezeDecoder(uint32_t session, uint32_t on);
uint32_t MEDIA_SendFlowCtrlReq(uint32_t session, uint32_t channel_type, uint32_t rate);
uint32_t MEDIA_StartAntiLossCaps(uint32_t session, uint32_t method, uint32_t stream_type, uint32_t direction);
uint32_t MEDIA_StartVantorConf(uint32_t mode);
uint32_t MEDIA_EndVantorConf();
uint32_t MEDIA_SetAllDecParams(uint32_t session, const void* data, uint32_t word);
uint32_t MEDIA_SetMultiSliceMode(uint32_t session, uint32_t mode);
uint32_t MEDIA_SetVideoResizeMode(uint32_t session, uint32_t mode);
uint32_t MEDIA_SetHardwareParams(const media::HardwareParams* params);
uint32_t MEDIA_GetHardwareParams(media::HardwareParams* params);
uint32_t MEDIA_SetVideoClarityFluencyPolicy(uint32_t stream, uint32_t clarity);
uint32_t MEDIA_SetSporadicAntiPkt(uint32_t on);
uint32_t MEDIA_SetRtpBandWidthLimitMode(uint32_t mode);
uint32_t MEDIA_SetSecCloseTime(uint32_t time);
uint32_t MEDIA_EnableUpDownSpeed(uint32_t on);
uint32_t MEDIA_EnableVideoNetAte(uint32_t on);
uint32_t MEDIA_SetDelayedPktMode(uint32_t on);
uint32_t MEDIA_SetReDecMode(uint32_t on);
uint32_t MEDIA_SetH263PlusAuxEncFmt(uint32_t on);

// ---- tunnels and multiplexing of H.323 networks
uint32_t MEDIA_SetTunl(uint32_t on);
uint32_t MEDIA_SetFireWallMode(uint32_t mode);
uint32_t MEDIA_SetH460Type(uint32_t type);
uint32_t MEDIA_SetClientKeepAlive(const std::array<uint32_t, 6>* params);
uint32_t MEDIA_SetRecvMultiplexMode(const std::array<uint32_t, 4>* params);
uint32_t MEDIA_SetMultiplexMode(uint32_t call_id);

// ---- a remote media terminal: none can be connected
uint32_t MEDIA_GetTCIpAddr(media::TerminalAddress* address);
uint32_t MEDIA_GetTCLog();

// ---- picture sizes and H.264 levels (level_idc; sizes in macroblocks, rates in macroblocks a second)
// The size of a video format 0 to 21 in the order that capabilities use; 0 x 0 for those without a fixed one.
uint32_t MEDIA_GetH263Pixel(uint32_t format, uint32_t* width, uint32_t* height);

}  // namespace zan
