/*
 * Stores settings for later readers in one object behind one mutex. Most setters pass a pointer to
 * a member as template argument to a small helper, which takes the lock through kept_settings(),
 * writes that field and lets go at the end of the statement. Functions that touch several fields
 * hold a named KeptAccess instead. The mutex isn't recursive, so a thread that holds a KeptAccess
 * must not call a helper or kept_settings() again.
 */
#include "platform/media/kept_settings.h"

#include "platform/media/engine.h"
#include "platform/media/media_api.h"

namespace zan::media {

namespace {
std::mutex mutex;
KeptSettings settings;
}  // namespace

// A lock_guard can be neither copied nor moved; this works because the result is built directly in
// the caller's object. The braces are evaluated from left to right, so the mutex is held before
// the reference is handed out.
KeptAccess kept_settings() { return {std::lock_guard(mutex), settings}; }

namespace {

// The KeptAccess is a temporary that lives until the semicolon, so the assignment itself runs
// under the lock.
template <auto Setting, class T>
Result keep(const T& value) {
    kept_settings().settings.*Setting = value;
    return done;
}

// Null is refused and leaves the stored record as it was; otherwise the record is assigned as a
// whole. Result{...} gives both branches of the conditional the same type.
template <auto Setting, class T>
Result keep_record(const T* record) {
    return record ? keep<Setting>(*record) : Result{bad_parameter};
}

// Null is answered before the lock is taken. The cast lets the caller's type differ from that of
// the field.
template <auto Setting, class T>
Result tell_kept(T* value) {
    if (!value) return bad_parameter;
    *value = static_cast<T>(kept_settings().settings.*Setting);
    return done;
}

// The parentheses are needed because [] binds tighter than .*. A key seen for the first time gets
// an entry, and a later value for the same key replaces the earlier one.
template <auto Setting>
Result keep_for(uint32_t whom, uint32_t value) {
    (kept_settings().settings.*Setting)[whom] = value;
    return done;
}

}  // namespace

Result set_out_sound_channel(uint32_t channel) { return keep<&KeptSettings::sound_channel>(channel); }
Result set_audio_route(uint32_t route) {
    // exchange stores the new route and returns the old one in a single locked step, so setting
    // the same route twice tells nothing the second time. The lock ends with the condition, so
    // tell runs with the mutex free.
    if (std::exchange(kept_settings().settings.audio_route, route) != route) tell(MobileRouteChanged{{}, route});
    return done;
}
Result get_audio_route(uint8_t* route) { return tell_kept<&KeptSettings::audio_route>(route); }
Result enable_audio_engine(bool on) { return keep<&KeptSettings::audio_engine>(on); }
Result set_net_ate(uint32_t level) { return keep<&KeptSettings::net_ate>(level); }
Result set_net_ate_parameters(const std::array<uint32_t, 9>* params) {
    return keep_record<&KeptSettings::net_ate_params>(params);
}
Result set_open_sles_mode(uint32_t mode) { return keep<&KeptSettings::open_sles_mode>(mode); }
Result set_redundant_audio(bool on) { return keep<&KeptSettings::redundant_payload>(on); }

// Zero means "leave as it is": with brightness 5, contrast 0 and digital_zoom 2 the stored
// contrast survives. A value can therefore not be put back to zero through this function.
Result set_hardware_parameters(const HardwareParams* params) {
    if (!params) return bad_parameter;
    // Held to the end of the function, so that no reader sees just some of the new values.
    const KeptAccess access = kept_settings();
    HardwareParams& kept = access.settings.camera;
    if (params->brightness) kept.brightness = params->brightness;
    if (params->contrast) kept.contrast = params->contrast;
    if (params->digital_zoom) kept.digital_zoom = params->digital_zoom;
    return done;
}
Result get_hardware_parameters(HardwareParams* params) { return tell_kept<&KeptSettings::camera>(params); }

// Unlike the records, a null callback is accepted and brings back the initial state.
Result set_coder_handler_action_callback(CoderActionCallback callback) {
    return keep<&KeptSettings::coder_action>(callback);
}
Result set_decoder_success_callback(DecoderSuccessCallback callback) {
    return keep<&KeptSettings::decoder_success>(callback);
}
Result set_vyre_mtu_callback(MtuCallback callback) { return keep<&KeptSettings::wireless_mtu>(callback); }
// All three are replaced under one lock, so a reader can't get a mixture of old and new callbacks.
// Passing null for one clears it.
Result set_frame_callbacks(FrameCallback local, FrameCallback remote, FrameCallback data) {
    const KeptAccess access = kept_settings();
    access.settings.local_frame = local;
    access.settings.remote_frame = remote;
    access.settings.data_frame = data;
    return done;
}

// The session isn't looked up, so a mode may be stored for an id that no session has.
Result set_multi_slice_mode(uint32_t session, uint32_t mode) {
    return keep_for<&KeptSettings::multi_slice_modes>(session, mode);
}
Result set_video_resize_mode(uint32_t session, uint32_t mode) {
    return keep_for<&KeptSettings::resize_modes>(session, mode);
}
Result set_video_clarity_fluency_policy(uint32_t stream, uint32_t clarity) {
    return keep_for<&KeptSettings::clarity>(stream, clarity);
}
Result set_sporadic_anti_packets(bool on) { return keep<&KeptSettings::sporadic_anti_packet>(on); }
Result set_rtp_bandwidth_limit_mode(uint32_t mode) { return keep<&KeptSettings::bandwidth_limit_mode>(mode); }
Result set_sec_close_time(uint32_t time) { return keep<&KeptSettings::second_close_time>(time); }
Result enable_up_down_speed(bool on) { return keep<&KeptSettings::up_down_speed>(on); }
Result enable_video_net_ate(bool on) { return keep<&KeptSettings::video_net_ate>(on); }
Result set_delayed_packet_mode(bool on) { return keep<&KeptSettings::delayed_packet_mode>(on); }
Result set_repeated_decoding(bool on) { return keep<&KeptSettings::repeated_decoding>(on); }
Result set_h263_plus_presentation(bool on) { return keep<&KeptSettings::h263_plus_aux>(on); }

Result set_tunnel(bool on) { return keep<&KeptSettings::tunnel>(on); }
Result set_firewall_mode(uint32_t mode) { return keep<&KeptSettings::firewall_mode>(mode); }
Result set_h460_type(uint32_t type) { return keep<&KeptSettings::h460_type>(type); }
Result set_ipc_handle(uint32_t handle) { return keep<&KeptSettings::ipc_handle>(handle); }
Result set_client_keep_alive(const std::array<uint32_t, 6>* params) {
    return keep_record<&KeptSettings::client_keep_alive>(params);
}
Result set_receive_multiplex_mode(const std::array<uint32_t, 4>* params) {
    return keep_record<&KeptSettings::receive_multiplexing>(params);
}

// The engine writes its lines through the service's own log.
Result set_log(const LogRecord* log) { return keep_record<&KeptSettings::log>(log); }
Result set_support_log(const SupportLogRecord* log) { return keep_record<&KeptSettings::support_log>(log); }

}  // namespace zan::media
