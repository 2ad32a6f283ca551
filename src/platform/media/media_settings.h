// What callers set on the media engine and ask of it. A setting that isn't given keeps its value.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "common/chosen_devices.h"
#include "common/codecs.h"

namespace zan::media {

struct PortRange {
    uint16_t minimum = 0;
    uint16_t maximum = 0;
};

// Whoever joins the group hears what is announced to it.
struct AnnouncementGroup {
    std::string address;
    uint32_t port = 0;
    const Codec* codec = nullptr;
    uint32_t payload_type = 0;
    uint32_t own_ipv4 = 0;  // names the network to join in, as in_addr does

    bool operator==(const AnnouncementGroup&) const = default;
};

// configure: transport. What is set holds for sessions created, and packets sent, from then on.
struct QosReporting {
    bool enabled = false;
    uint32_t interval = 0;  // seconds between reports
    float mos = 0;
    uint32_t loss = 0;
    uint32_t jitter = 0;
    uint32_t delay = 0;
};
struct AudioTransport {
    std::optional<PortRange> ports{};
    std::optional<uint32_t> dscp{};
    std::optional<QosReporting> qos{};
};
struct VideoTransport {
    std::optional<PortRange> ports{};
    std::optional<uint32_t> dscp{};
    std::optional<bool> force_idr{};  // key frames are also asked for in the signalling
    std::optional<std::array<uint32_t, 6>> ars{};
    std::optional<uint32_t> key_frame_interval{};
    std::optional<uint32_t> arq_latency{};
    std::optional<uint32_t> mtu{};
    std::optional<float> net_loss_rate{};
    std::optional<std::array<uint8_t, 2>> fec_rate{};
};
struct Config {
    AudioTransport audio;
    VideoTransport video;
    VideoTransport presentation;
    std::optional<bool> loose_port_nego{};
    std::optional<bool> loose_ip_nego{};
    std::optional<uint32_t> rtp_keep_alive_interval{};  // seconds; keeps the path open while nothing is sent
};

// set_audio_capabilities
struct VoiceProcessing {
    uint32_t noise_reduction = 0;  // 0 off to 4 strongest
    bool echo_cancelling = false;
    bool gain_control = false;
};
struct AudioCaps {
    std::optional<DeviceNumber> microphone{};
    std::optional<DeviceNumber> loudspeaker{};
    std::optional<VoiceProcessing> processing{};
    std::optional<uint32_t> sample_rate{};  // Hz of all sound: 16000, 24000 or 48000
};

// set_video_capabilities, set_second_video_capabilities
struct VideoWindow {
    std::optional<uint32_t> render{};
    std::optional<uint8_t> display_type{};
    std::optional<uint8_t> mirror{};
    std::optional<uint8_t> rotation{};
    std::optional<std::string> start_image{};
};
struct WindowPlace {
    uint32_t window = 0;  // of the X server
    int x = 0, y = 0;
    uint32_t width = 0, height = 0;  // 0: as it is
};
struct VideoOrientation {
    uint8_t choice = 0;          // 1 portrait, 3 seascape, others landscape
    uint8_t portrait_angle = 0;  // in quarter turns to the right
    uint8_t landscape_angle = 0;
    uint8_t seascape_angle = 0;
};
struct VideoCaps {
    uint32_t session = 0;  // 0: for the device, whatever the session
    std::optional<DeviceNumber> camera{};
    std::optional<std::string> capture_file{};  // a still image sent in place of the camera
    std::optional<uint8_t> capture_rotation{};
    std::optional<VideoOrientation> orientation{};
    std::optional<VideoWindow> local_window{};
    std::optional<VideoWindow> remote_window{};
    std::optional<bool> is_hidden{};  // what the far end shows: another call is looked at
};
struct SecondVideoCaps {
    uint32_t session = 0;
    std::optional<void*> capture_function{};
    std::optional<VideoWindow> window{};
    std::optional<bool> is_hidden{};  // what the far end presents: another one's is looked at
};

// set_camera_tuning: how cameras show the user. A picture in their place stays as it is.
struct CameraTuning {
    uint8_t brightness = 50;  // 0 to 100
    uint8_t contrast = 50;    // 0 to 100
    uint16_t zoom = 100;      // in percent, up to 400

    bool operator==(const CameraTuning&) const = default;
};

// What get_audio_capabilities, get_video_capabilities and get_second_video_capabilities tell.
struct Device {
    DeviceNumber number{};
    uint32_t orientation = 0;  // cameras only
    std::string name{};

    bool operator==(const Device&) const = default;
};
struct AudioAbilities {
    std::vector<Device> inputs{};
    std::vector<Device> outputs{};
    std::vector<const Codec*> codecs{};
};
struct VideoCodecAbility {
    const Codec* codec = nullptr;
    bool hardware_encoder = false;
    bool hardware_decoder = false;
};
struct VideoAbilities {
    std::vector<Device> cameras{};
    std::vector<VideoCodecAbility> codecs{};
};
struct SecondVideoAbilities {
    std::vector<VideoCodecAbility> codecs{};
};

// play_file
enum FileFormat : uint32_t { raw_pcm = 0, wav = 1 };  // raw: 16 bit, one channel
struct PlayRequest {
    uint32_t play_handle = 0;  // written by the engine: 1 or more, never 65535
    std::string file_name{};
    uint32_t loops = 1;  // 0: until it is stopped
    uint32_t format = raw_pcm;
    float gain = 1;
    std::optional<uint16_t> volume{};  // 0 to 100, in place of the loudspeaker's
    uint32_t clock_rate = 0;           // Hz of raw files, 0: 8000
};

// start_recording; files are 16-bit WAV unless their name ends in .mp3
enum RecordKind : uint32_t { record_mic = 0, record_call = 3, record_local_video = 4, record_call_video = 8 };
struct RecordRequest {
    uint32_t session = 0;  // 0: the microphone
    uint32_t kind = record_mic;
    uint32_t sample_rate = 0;  // Hz, 0: as much as there is
    std::string file_name{};
};

// send_digits: one digit towards the far end.
struct DigitRequest {
    uint32_t session = 0;
    uint32_t digit = 0;     // 0 to 9, 10 *, 11 #, 12 to 15 A to D, 16 flash
    bool as_event = false;  // where one was agreed; else as a tone in the sound
};

// start_video_preview: the camera in a window, also without a call.
struct VideoPreview {
    uint32_t session = 0;  // written by the engine
    DeviceNumber camera{};
    uint32_t window = 0;
    bool is_mirrored = true;
};

// control_video: what is done (several bits) with which parts of a call's pictures (several bits).
enum ControlCode : uint8_t { control_open = 1, control_close = 2, control_start = 4, control_stop = 8 };
enum ControlledPart : uint8_t {
    remote_view = 1,
    local_view = 2,
    capture_part = 4,
    encoder_part = 8,
    decoder_part = 16,
};
struct VideoControl {
    uint32_t session = 0;
    uint8_t code = 0;
    uint8_t mask = 0;
};

// set_equalizer, set_echo_canceller: laid out as the records that clients hand in.
struct EqualizerBand {
    uint32_t samplerate = 0;
    std::array<uint32_t, 10> band_q{};
    std::array<uint16_t, 10> band_fo{};
    std::array<int16_t, 10> dbgain{};
    uint32_t nband = 0;
    uint32_t aclp_enabled = 0;
};
struct Equalizer {
    uint32_t paramsdirection = 0;
    uint32_t mode = 0;
    std::array<EqualizerBand, 3> bands{};  // 8, 16 and 48 kHz
};
static_assert(sizeof(Equalizer) == 284);

struct EchoCancellerParams {
    uint8_t cngmode = 0;
    uint8_t puredelay = 0;
    uint16_t nearallpassenergy = 0;
    uint8_t nearcleansupenergy = 0;
    uint8_t mode = 0;
    uint8_t damplerate = 0;
    uint8_t reserved = 0;
};
static_assert(sizeof(EchoCancellerParams) == 8);

using FrameCallback = void (*)(uint32_t width, uint32_t height, const uint8_t* i420, uint32_t length);

}  // namespace zan::media
