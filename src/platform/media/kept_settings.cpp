#include "platform/media/kept_settings.h"

#include "common/log.h"
#include "platform/media/media_api.h"

namespace zan::media {

namespace {
std::mutex mutex;
KeptSettings settings;
}  // namespace

KeptAccess kept_settings() { return {std::lock_guard(mutex), settings}; }

}  // namespace zan::media

namespace zan {

using namespace media;

namespace {

template <auto Setting, class T>
uint32_t keep(const T& value) {
    kept_settings().settings.*Setting = value;
    return done;
}

template <auto Setting, class T>
uint32_t keep_record(const T* record) {
    return record ? keep<Setting>(*record) : uint32_t{bad_parameter};
}

template <auto Setting, class T>
uint32_t tell_kept(T* value) {
    if (!value) return bad_parameter;
    *value = static_cast<T>(kept_settings().settings.*Setting);
    return done;
}

template <auto Setting>
uint32_t keep_for(uint32_t whom, uint32_t value) {
    (kept_settings().settings.*Setting)[whom] = value;
    return done;
}

}  // namespace

uint32_t MEDIA_SetEQParams(const Equalizer* equalizer) {
    if (!equalizer || equalizer->paramsdirection < 1 || equalizer->paramsdirection > 2) return bad_parameter;
    kept_settings().settings.equalizers[equalizer->paramsdirection] = *equalizer;
    if (equalizer->mode) LOG_INFO("the equalizer is kept, nothing uses it yet");
    return done;
}

uint32_t MEDIA_GetEQParams(Equalizer* equalizer) {
    if (!equalizer) return bad_parameter;
    const KeptAccess access = kept_settings();
    const auto found = access.settings.equalizers.find(equalizer->paramsdirection);
    const uint32_t direction = equalizer->paramsdirection;
    *equalizer = found == access.settings.equalizers.end() ? Equalizer{} : found->second;
    equalizer->paramsdirection = direction;
    return done;
}

uint32_t MEDIA_SetAecParams(const EchoCancellerParams* params) {
    return keep_record<&KeptSettings::echo_canceller>(params);
}
uint32_t MEDIA_SetAudioPlayDelay(uint32_t milliseconds) { return keep<&KeptSettings::play_delay>(milliseconds); }
uint32_t MEDIA_SetOutSoundChannel(uint32_t channel) { return keep<&KeptSettings::sound_channel>(channel); }
uint32_t MEDIA_SetAudioRoute(uint32_t route) { return keep<&KeptSettings::audio_route>(route); }
uint32_t MEDIA_GetAudioRoute(uint8_t* route) { return tell_kept<&KeptSettings::audio_route>(route); }
uint32_t MEDIA_MediaEnableAudioEngine(uint32_t on) { return keep<&KeptSettings::audio_engine>(on); }
uint32_t MEDIA_SetNetAte(uint32_t level) { return keep<&KeptSettings::net_ate>(level); }
uint32_t MEDIA_SetNetATE_Params(const std::array<uint32_t, 9>* params) {
    return keep_record<&KeptSettings::net_ate_params>(params);
}
uint32_t MEDIA_SetOpenSLESMode(uint32_t mode) { return keep<&KeptSettings::open_sles_mode>(mode); }
uint32_t MEDIA_SetAudioIsToUseRedPt(uint32_t on) { return keep<&KeptSettings::redundant_payload>(on); }

uint32_t MEDIA_SetSecondVideoCaps(const SecondVideoCaps* caps) {
    if (!caps) return bad_parameter;
    const KeptAccess access = kept_settings();
    SecondVideoCaps& kept = access.settings.second_video[caps->session];
    kept.session = caps->session;
    if (caps->capture_function) kept.capture_function = caps->capture_function;
    if (caps->window) kept.window = caps->window;
    return done;
}

uint32_t MEDIA_SetHardwareParams(const HardwareParams* params) {
    if (!params) return bad_parameter;
    const KeptAccess access = kept_settings();
    HardwareParams& kept = access.settings.camera;
    if (params->brightness) kept.brightness = params->brightness;
    if (params->contrast) kept.contrast = params->contrast;
    if (params->digital_zoom) kept.digital_zoom = params->digital_zoom;
    return done;
}
uint32_t MEDIA_GetHardwareParams(HardwareParams* params) { return tell_kept<&KeptSettings::camera>(params); }

uint32_t MEDIA_SetCoderHandlerActionCallback(CoderActionCallback callback) {
    return keep<&KeptSettings::coder_action>(callback);
}
uint32_t MEDIA_SetDecSuccCallback(DecoderSuccessCallback callback) {
    return keep<&KeptSettings::decoder_success>(callback);
}
uint32_t MEDIA_SetVyreMTUCallBack(MtuCallback callback) { return keep<&KeptSettings::wireless_mtu>(callback); }
uint32_t MEDIA_SetExRenderFrameCallBack(FrameCallback local, FrameCallback remote, FrameCallback data) {
    const KeptAccess access = kept_settings();
    access.settings.local_frame = local;
    access.settings.remote_frame = remote;
    access.settings.data_frame = data;
    return done;
}

uint32_t MEDIA_SetMultiSliceMode(uint32_t session, uint32_t mode) {
    return keep_for<&KeptSettings::multi_slice_modes>(session, mode);
}
uint32_t MEDIA_SetVideoResizeMode(uint32_t session, uint32_t mode) {
    return keep_for<&KeptSettings::resize_modes>(session, mode);
}
uint32_t MEDIA_SetVideoClarityFluencyPolicy(uint32_t stream, uint32_t clarity) {
    return keep_for<&KeptSettings::clarity>(stream, clarity);
}
uint32_t MEDIA_SetSporadicAntiPkt(uint32_t on) { return keep<&KeptSettings::sporadic_anti_packet>(on); }
uint32_t MEDIA_SetRtpBandWidthLimitMode(uint32_t mode) { return keep<&KeptSettings::bandwidth_limit_mode>(mode); }
uint32_t MEDIA_SetSecCloseTime(uint32_t time) { return keep<&KeptSettings::second_close_time>(time); }
uint32_t MEDIA_EnableUpDownSpeed(uint32_t on) { return keep<&KeptSettings::up_down_speed>(on); }
uint32_t MEDIA_EnableVideoNetAte(uint32_t on) { return keep<&KeptSettings::video_net_ate>(on); }
uint32_t MEDIA_SetDelayedPktMode(uint32_t on) { return keep<&KeptSettings::delayed_packet_mode>(on); }
uint32_t MEDIA_SetReDecMode(uint32_t on) { return keep<&KeptSettings::repeated_decoding>(on); }
uint32_t MEDIA_SetH263PlusAuxEncFmt(uint32_t on) { return keep<&KeptSettings::h263_plus_aux>(on); }

uint32_t MEDIA_SetTunl(uint32_t on) { return keep<&KeptSettings::tunnel>(on); }
uint32_t MEDIA_SetFireWallMode(uint32_t mode) { return keep<&KeptSettings::firewall_mode>(mode); }
uint32_t MEDIA_SetH460Type(uint32_t type) { return keep<&KeptSettings::h460_type>(type); }
uint32_t MEDIA_SetIpcHandle(uint32_t handle) { return keep<&KeptSettings::ipc_handle>(handle); }
uint32_t MEDIA_SetClientKeepAlive(const std::array<uint32_t, 6>* params) {
    return keep_record<&KeptSettings::client_keep_alive>(params);
}
uint32_t MEDIA_SetRecvMultiplexMode(const std::array<uint32_t, 4>* params) {
    return keep_record<&KeptSettings::receive_multiplexing>(params);
}

// The engine writes its lines through the service's own log.
uint32_t MEDIA_SetLog(const LogRecord* log) { return keep_record<&KeptSettings::log>(log); }
uint32_t MEDIA_SetSupportLog(const SupportLogRecord* log) { return keep_record<&KeptSettings::support_log>(log); }

}  // namespace zan
