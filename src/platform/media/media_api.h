// The media engine: everything about sound and picture that the rest of the service may ask for.
//
// Every operation answers 0 or an error of the engine. They may be called from any thread, never wait for the network
// or a device, and copy what they are given.
//
// Without a microphone silence goes in, and what would be heard is taken at the pace of a real device. The README names
// the variables of the environment that stand in for hardware; they are read at media::start.
#pragma once

#include "common/result.h"
#include "platform/media/channel_record.h"
#include "platform/media/media_figures.h"
#include "platform/media/media_notices.h"
#include "platform/media/media_settings.h"
#include "platform/media/passage.h"

namespace zan {
class TextPage;
}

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
    already_running = 0x800300D,
    no_recording = 0x800300E,
    incomplete_recording = 0x800300F,
};

// ---- start and stop
Result start(bool with_pictures = true);
Result stop();
// True in a function of the client that one of the engine's threads runs: to stop the engine there would take for ever.
bool runs_client_function();
// For a process that ends there: the engine is as good as stopped, and nobody waits for its threads.
void leave_to_itself();
Result set_notify_callback(media::NotifyCallback callback, uintptr_t user);
// Until the engine stops
Result set_frame_callbacks(media::FrameCallback local, media::FrameCallback remote, media::FrameCallback data);
// Two texts of at most `size` bytes each: the engine's version and that of its codecs.
Result get_version(char* engine, char* codecs, size_t size);
Result print_sessions(TextPage& page);

// ---- a call's session: its ports are bound when it is created and are its own until it is deleted
// `kind` 0 SIP, 1 H.323, 2 no call: a device that presents over the air. Whatever comes to its presentation port is
// seen here, and goes out where a call presents with `presented_by_device`. A call that must get through takes other
// ports than the configured ones when these are taken, as by other programs.
Result create_session(uint32_t call_id, uint32_t kind, bool rtp_redirection, uint32_t* session,
                      bool must_get_through = false);
Result delete_session(uint32_t session);
// In: family and text of the local address that will be offered (packets leave from it when it is one of this
// machine's); out: the ports. `media_type` 0 audio, 1 main video, 2 presentation.
Result get_local_address(uint32_t session, MediaType media_type, media::MediaAddress* address);
Result get_current_address(uint32_t session, media::MediaAddress* address);

// ---- channels
Result open_channel(uint32_t session, const media::ChannelRecord& channel);
Result update_channel(uint32_t session, const media::ChannelRecord& channel);
Result start_channel(uint32_t session, MediaType media_type, Direction direction);
Result stop_channel(uint32_t session, MediaType media_type, Direction direction);
Result close_channel(uint32_t session, MediaType media_type, Direction direction);
Result get_channel_info(uint32_t session, media::ChannelInfo* channels);
// Keys may come before or after the channel is opened.
Result set_keys(uint32_t session, MediaType media_type, Direction direction, const media::CryptoRecord& crypto);
// 1: a key was set that the channel was not opened with.
bool keys_changed(uint32_t session, MediaType media_type, Direction direction);

// ---- who hears and sees whom, loops
// Nothing passes in a new session, unless it is a device's.
Result let_pass(uint32_t session, const Passage& passage);
Result set_local_audio_loop(uint32_t session, bool on);   // what goes to the far end is heard here too
Result set_remote_audio_loop(uint32_t session, bool on);  // the far end hears itself
Result set_local_video_loop(uint32_t session, bool on);   // what goes to the far end is seen here in its place
Result set_remote_video_loop(uint32_t session, bool on);  // the far end sees itself

// ---- figures
Result get_audio_statistic(uint32_t session, media::AudioStatistic* statistic);
Result get_video_statistic(uint32_t session, MediaType media_type, media::VideoStatistic* statistic);
Result get_video_statistics(uint32_t session, media::VideoStatistics* statistics);  // of several pictures
Result get_real_time_info(uint32_t session, media::RealTimeInfo* info);
Result get_quality_figures(uint32_t session, media::QosFigures* figures);
Result set_mos_time(uint32_t seconds);
Result get_audio_codec(uint32_t session, uint32_t size, char* name);
// Within the last half minute: some far ends send nothing while they only listen.
bool hears_far_end(uint32_t session);

// ---- settings of the whole engine
Result configure(const media::Config& config);
Result set_audio_capabilities(const media::AudioCaps& caps);
Result set_video_capabilities(const media::VideoCaps& caps);
Result set_second_video_capabilities(const media::SecondVideoCaps& caps);
Result get_audio_capabilities(media::AudioAbilities* abilities);
Result get_video_capabilities(media::VideoAbilities* abilities);
Result get_second_video_capabilities(media::SecondVideoAbilities* abilities);

// ---- devices, volumes, voice processing
Result set_speaker_volume(uint16_t volume);  // 0 to 100
Result set_microphone_volume(uint16_t volume);
Result get_microphone_volume(uint32_t* volume);
Result get_speaker_volume(uint32_t* volume);
Result get_microphone_level(uint32_t* level);
Result get_speaker_level(uint32_t* level);
// 1 microphone, 2 loudspeaker; the factor is 1.0 at first
Result set_audio_volume_scale(uint32_t direction, float scale);
Result get_audio_volume_scale(uint32_t direction, float* scale);
Result set_output_route(uint32_t route_mask);
Result set_input_route(uint32_t route);
Result set_audio_route(uint32_t route);
Result get_audio_route(uint32_t* route);
Result get_audio_mode(uint32_t* mode);
Result mute_microphone_device(bool on);
Result mute_speaker_device(bool on);
Result mute_wave_out(bool on);
// Off: microphone and loudspeaker are free for other programs. Calls go on in silence; what is muted stays so.
Result switch_sound(bool on);
Result get_microphone_device_mute(uint32_t* mute);
Result get_speaker_device_mute(uint32_t* mute);
Result get_wave_out_mute(uint32_t* mute);
Result set_equalizer(const media::Equalizer& equalizer);
Result get_equalizer(media::Equalizer* equalizer);  // in: paramsdirection
Result set_echo_canceller(const media::EchoCancellerParams& params);
Result set_audio_play_delay(uint32_t session, uint32_t milliseconds);             // 0: of all
Result set_jitter_buffer(uint32_t minimum, uint32_t maximum, uint32_t interval);  // ms

// ---- files, tones, recordings, tests; the end of a file comes as the notice FileEnded
Result play_file(media::PlayRequest* request);
Result set_volume_of_file(uint32_t play_handle, uint16_t volume);  // as PlayRequest::volume, while it is heard
Result stop_file(uint32_t play_handle);                            // 0 also when it has ended by itself
Result start_recording(const media::RecordRequest& request);
Result stop_recording(uint32_t session);
Result send_digits(const media::DigitRequest& request);
Result preview_microphone(bool on);  // it is heard on the loudspeaker

// ---- announcements to many telephones at once: AnnouncementChanged says when a group has one
// In place of what had this id before; without an address nothing.
Result watch_announcements(uint32_t id, const AnnouncementGroup& group);
Result play_announcement(uint32_t id);  // beside whatever else is heard
Result end_announcement(uint32_t id);

// ---- video
// See VideoControl.
Result control_video(const media::VideoControl& control, MediaType media_type = main_video);
Result start_video_preview(media::VideoPreview* preview);
Result end_video_preview(uint32_t session);
// A window of the client. `stack`: windows that lie in front of each other from now on, the last one of all.
Result place_window(const WindowPlace& place, const std::vector<uint32_t>& stack);
// One of several pictures that the far end sends, in a window of its own; without a handle it is no longer shown.
Result show_source(uint32_t session, uint32_t ssrc, uint32_t window);
Result set_camera_tuning(const CameraTuning& tuning);
CameraTuning camera_tuning();
// What all calls see of the user: black, or a picture in place of the camera. Without one it is as
// set_video_capabilities has chosen, and "" is the camera.
struct ShownUser {
    bool is_covered = false;
    std::optional<std::string> image{};

    bool operator==(const ShownUser&) const = default;
};
Result show_user(const ShownUser& shown);
// Where the camera's picture has another shape than was agreed on in this call: its edges are cut off, or bars stand
// beside it.
Result fill_sent_pictures(uint32_t session, bool on);
Result send_key_frame(uint32_t session, MediaType media_type);
Result freeze_decoder(uint32_t session, bool on);
Result tell_flow_control(uint32_t session, uint32_t channel_type, uint32_t rate);  // what this side sends
Result start_anti_loss(uint32_t method);

}  // namespace zan::media
