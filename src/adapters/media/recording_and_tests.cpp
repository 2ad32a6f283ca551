// Recordings, sound files that clients play, and the test of a telephone's own microphone and loudspeaker.

#include <arpa/inet.h>

#include "adapters/media/media_adapter.h"
#include "adapters/media/play_state.h"
#include "common/device_path.h"
#include "common/log.h"
#include "common/text.h"
#include "platform/media/media_api.h"

namespace zan::engine {

namespace {

constexpr const char* test_codec = "opus";

// "Headset", "Handfree" and "Handset": what the test files of a device are called by.
std::string test_file(uint32_t device, const char* ending) {
    const char* name = device == route_headset       ? "/var/Headset"
                       : device == route_loudspeaker ? "/var/Handfree"
                       : device == route_earpiece    ? "/var/Handset"
                                                     : nullptr;
    return name ? device_path(std::string(name) + ending) : "";
}

Result play(media::PlayRequest& request, uint32_t* play_handle) {
    const uint32_t result = media::play_file(&request);
    if (result)
        LOG_WARNING("MEDIA_PlayFile(%s) error 0x%x", request.file_name.c_str(), result);
    else
        *play_handle = request.play_handle;
    return result;
}

}  // namespace

Result start_recording(uint32_t session, const char* file, const CALL_S_CFG_RECORD_FILE* format, bool with_video) {
    if (!file || !format) return 1;
    media::RecordRequest request;
    request.session = session;
    request.kind = session ? (with_video ? media::record_call_video : media::record_call)
                           : (with_video ? media::record_local_video : media::record_mic);
    request.sample_rate = format->sample_freq;
    request.file_name = file;
    request.codec = text_of(format->codec_name);
    const uint32_t result = media::start_recording(&request);
    if (result) LOG_ERROR("MEDIA_StartRecord error 0x%x", result);
    return result;
}

Result stop_recording(uint32_t session) {
    media::RecordRequest request;
    request.session = session;
    const uint32_t result = media::stop_recording(&request);
    if (result) LOG_ERROR("MEDIA_StopRecord error 0x%x", result);
    return result;
}

Result play_file(uint32_t loops, const char* file, uint32_t file_kind, uint32_t option_a, uint32_t option_b,
                 uint32_t* play_handle) {
    if (!file || !play_handle) return 1;
    media::PlayRequest request;
    request.file_name = file;
    request.loops = loops;
    request.format = file_kind;
    request.option_a = option_a;
    request.option_b = option_b;
    return play(request, play_handle);
}

Result stop_file(uint32_t play_handle) { return media::stop_file(play_handle, 0); }

Result play_on_terminal(uint32_t sound, uint32_t* play_handle) {
    constexpr uint32_t sound_count = 18;
    if (!play_handle) return 1;
    media::PlayRequest request;
    request.built_in_sound = sound < sound_count ? sound : 0;
    return play(request, play_handle);
}

Result start_recording_test(uint32_t device, uint32_t sample_rate) {
    logged(set_input_direction(device));
    media::RecordRequest request;
    request.sample_rate = sample_rate;
    request.file_name = test_file(device, ".wav");
    request.codec = test_codec;
    const uint32_t result = media::start_recording(&request);
    if (result) LOG_ERROR("MEDIA_StartRecord error 0x%x", result);
    return result ? 1 : 0;
}

Result stop_recording_test() { return stop_recording(0) ? 1 : 0; }

Result start_playing_test(uint32_t device, const DevicePlayTest* test) {
    if (!test) return 1;
    logged(set_output_direction(device));
    (void)stop_playing_test();  // perhaps none runs

    media::PlayRequest request;
    request.play_type = 1;
    request.file_name = test_file(device, "Play.wav");
    request.format = media::wav;
    request.gain = static_cast<float>(test->volume) / 10;
    request.codec = test_codec;
    request.clock_rate = test->clock_rate * 1000;
    return play(request, &play_state().test.handle) ? 1 : 0;
}

Result stop_playing_test() {
    Playing& test = play_state().test;
    return test.handle && end_playing(test) ? 1 : 0;
}

Result get_terminal_address(TerminalIpAddress* address) {
    if (!address) return 1;
    *address = {};
    media::TerminalAddress terminal;
    const uint32_t result = media::get_terminal_address(&terminal);
    if (result)
        LOG_WARNING("MEDIA_GetTCIpAddr error 0x%x", result);
    else
        inet_pton(AF_INET, terminal.address.c_str(), &address->address);
    return result;
}

Result get_terminal_log() {
    const uint32_t result = media::get_terminal_log();
    if (result) LOG_WARNING("MEDIA_GetTCLog error 0x%x", result);
    return result;
}

}  // namespace zan::engine
