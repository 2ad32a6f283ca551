// Recordings, sound files that clients play, and the test of a telephone's own microphone and loudspeaker.

#include "adapters/media/media_adapter.h"
#include "adapters/media/play_state.h"
#include "common/device_path.h"
#include "common/log.h"
#include "platform/media/media_api.h"

namespace zan::engine {

namespace {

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

Result start(const media::RecordRequest& request) {
    const uint32_t result = media::start_recording(request);
    if (result) LOG_ERROR("MEDIA_StartRecord error 0x%x", result);
    return result;
}

}  // namespace

Result start_recording(uint32_t session, const char* file, const CALL_S_CFG_RECORD_FILE* format, bool with_video) {
    media::RecordRequest request;
    request.session = session;
    request.kind = session ? (with_video ? media::record_call_video : media::record_call)
                           : (with_video ? media::record_local_video : media::record_mic);
    request.sample_rate = format->sample_freq;
    request.file_name = file;
    return start(request);
}

Result stop_recording(uint32_t session) {
    const uint32_t result = media::stop_recording(session);
    if (result) LOG_ERROR("MEDIA_StopRecord error 0x%x", result);
    return result;
}

Result play_file(uint32_t loops, const char* file, uint32_t file_kind, uint32_t* play_handle) {
    media::PlayRequest request;
    request.file_name = file;
    request.loops = loops;
    request.format = file_kind;
    return play(request, play_handle);
}

Result start_recording_test(uint32_t device, uint32_t sample_rate) {
    logged(set_input_direction(device));
    media::RecordRequest request;
    request.sample_rate = sample_rate;
    request.file_name = test_file(device, ".wav");
    return start(request) ? 1 : 0;
}

Result stop_recording_test() { return stop_recording(0) ? 1 : 0; }

Result start_playing_test(uint32_t device, const DevicePlayTest* test) {
    logged(set_output_direction(device));
    (void)stop_playing_test();  // perhaps none runs

    media::PlayRequest request;
    request.file_name = test_file(device, "Play.wav");
    request.format = media::wav;
    request.gain = static_cast<float>(test->volume) / 10;
    request.clock_rate = test->clock_rate * 1000;
    return play(request, &play_state().test.handle) ? 1 : 0;
}

Result stop_playing_test() {
    Playing& test = play_state().test;
    return test.handle && end_playing(test) ? 1 : 0;
}

}  // namespace zan::engine
