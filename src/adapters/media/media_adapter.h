// Tones, ring, volumes, devices, recordings and the media engine's settings, in the words of clients: their records,
// and the numbers of their settings. Whoever has plain values takes the engine itself, `media::`.
//
// For the call thread. A result is 0, 1 for a wrong argument, or what the media engine answered.
#pragma once

#include <cstdint>

#include "common/chosen_devices.h"
#include "common/result.h"
#include "platform/media/channel_record.h"
#include "platform/media/media_notices.h"
#include "zan_call/config_records.h"

struct CALL_S_VIDEO_CONTROL;
struct call_s_audio_eq_config;
struct call_s_video_orient;
struct call_s_video_render_info;

namespace zan {

// From then on call control hears the engine's notices, on the call thread.
using NoticeListener = void (*)(const media::Notice& notice);
namespace engine {

Result set_notice_listener(NoticeListener call_control);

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
Result play_tone(uint32_t tone, bool repeat, uint32_t sender, bool to_conference);
Result stop_tone(uint32_t sender);
Result stop_tone_in_conference();
Result play_ring(const char* file, uint32_t sender);
Result stop_ring(uint32_t sender);
Result send_dtmf(uint32_t session, uint32_t tone, bool as_event);
Result set_tone_parameters(const CALL_S_CFG_SIGNAL_VALUE* signal);

// ---- Volumes (0 to 100) by audio direction: 0 loudspeaker, 1 bluetooth, 2 earpiece, 3 headset, 4 HDMI, 5 USB, 6 ring

Result set_volume(uint32_t direction, uint32_t level);
Result set_voice_value(const CALL_S_CFG_VOICE_VALUE* volumes);
Result set_volume_map_text(uint32_t direction, const char* text);  // up to 101 numbers
Result get_volume_map_text(uint32_t direction, char* text);        // 256 characters
Result set_input_volume(uint32_t input, uint32_t level);
Result get_input_volume(uint32_t input, uint32_t* level);

// ---- Routes and devices

enum AudioRoute : uint32_t {
    route_loudspeaker = 1,
    route_bluetooth = 2,
    route_earpiece = 3,
    route_headset = 4,
    route_hdmi = 6,
    route_usb = 7,
    audio_route_count = 8,
};
Result set_output_direction(uint32_t route);
Result set_input_direction(uint32_t route);
Result choose_microphone(DeviceNumber device);
Result choose_loudspeaker(DeviceNumber device);

// ---- Voice processing

Result set_anr_aec_agc(uint32_t noise_reduction, bool echo_cancelling, bool gain_control);
Result set_sound_rate(uint32_t hertz);
// With the volume steps and microphone volume that belong to it.
Result set_equalizer(uint32_t direction, const call_s_audio_eq_config& equalizer);
Result get_equalizer(uint32_t direction, uint32_t params_direction, call_s_audio_eq_config* equalizer);
Result set_preset_equalizer(uint32_t preset);  // 0 to 3

// ---- Recording, playing and testing devices

Result start_recording(uint32_t session, const char* file, const CALL_S_CFG_RECORD_FILE* format, bool with_video);
Result stop_recording(uint32_t session);
Result play_file(uint32_t loops, const char* file, uint32_t file_kind, uint32_t* play_handle);

struct DevicePlayTest {
    uint32_t volume = 0;      // tenths
    uint32_t clock_rate = 0;  // kHz
};
Result start_recording_test(uint32_t device, uint32_t sample_rate);  // a device is an AudioRoute
Result stop_recording_test();
Result start_playing_test(uint32_t device, const DevicePlayTest* test);
Result stop_playing_test();

// ---- Transport

Result set_audio_ports(uint32_t minimum, uint32_t maximum);
Result set_video_ports(uint32_t minimum, uint32_t maximum, uint32_t data);
Result set_audio_dscp(uint32_t dscp);
Result set_video_dscp(uint32_t dscp, uint32_t data);
Result set_loose_ports(bool on);
Result set_loose_addresses(bool on);
Result set_rtp_keep_alive_interval(uint32_t interval);

// ---- Video; `data` chooses the presentation

Result set_forced_key_frames(bool on);
Result set_video_ars(const CALL_S_CFG_ARS* ars, uint32_t data);
Result set_video_key_frame_interval(uint32_t interval, uint32_t data);
Result set_arq_latency(uint32_t latency, uint32_t data);
Result set_video_mtu(uint32_t mtu);
Result set_video_net_loss_rate(uint32_t rate, uint32_t data);
Result set_video_fec_rate(const CALL_S_CFG_FEC_RATE* rate);

Result choose_camera(uint32_t session, DeviceNumber camera);
Result set_camera_orientation(uint32_t session, DeviceNumber camera, const call_s_video_orient* orient);
Result check_capture_file(const char* file);  // "" is fine
Result set_capture_file(const char* file);
Result set_capture_rotation(uint32_t session, DeviceNumber camera, uint32_t rotation);
Result set_display_rotation(uint32_t session, uint32_t window, uint32_t rotation);
Result set_render_info(uint32_t session, uint32_t local_render, uint32_t remote_render,
                       const call_s_video_render_info* render);
Result control_video(uint32_t session, const CALL_S_VIDEO_CONTROL* control);
Result control_presentation(uint32_t session, const CALL_S_VIDEO_CONTROL* control);
Result set_data_capture(void* capture_function);

// `format`: a size that settings name by number, 1 to 24. level_idc; 31 when nothing fits
uint16_t h264_level_of_format(uint32_t format, uint32_t frame_rate, uint32_t* frame_size);
// Fits the picture that is sent to the largest one that the far end takes.
void fit_picture_to_far_end(media::VideoParams* video);

}  // namespace engine

}  // namespace zan
