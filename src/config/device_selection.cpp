// Microphones, speakers and cameras: which there are, and which one was chosen.

#include <algorithm>
#include <cstring>

#include "common/log.h"
#include "config/config_readers.h"
#include "config/read.h"

namespace zan::config {

namespace {

// The choice of one user is also the one that a new user starts with.
template <auto Member>
void choose(uint32_t account, uint32_t value) {
    if (UserSettings* own = user_settings(account)) own->media.*Member = value;
    if (UserSettings* shared = shared_settings()) shared->media.*Member = value;
}

}  // namespace

void set_microphone(uint32_t account, uint32_t index) { choose<&MediaSettings::audio_input_index>(account, index); }

uint32_t microphone(uint32_t account) { return media_setting<&MediaSettings::audio_input_index>(account); }

void set_loudspeaker(uint32_t account, uint32_t index) { choose<&MediaSettings::audio_output_index>(account, index); }

uint32_t loudspeaker(uint32_t account) { return media_setting<&MediaSettings::audio_output_index>(account); }

void set_camera(uint32_t account, uint32_t index) {
    choose<&MediaSettings::video_index>(account, index);
    for (UserSettings* settings : {user_settings(account), shared_settings()})
        if (settings) std::memset(settings->media.camera_name, 0, sizeof(settings->media.camera_name));
}

uint32_t camera(uint32_t account) { return media_setting<&MediaSettings::video_index>(account); }

void set_audio_route(uint32_t account, uint32_t route) { choose<&MediaSettings::mobile_audio_route>(account, route); }

CALL_S_CFG_HD_ACCELERATE hd_acceleration(uint32_t account) {
    const UserSettings* own = user_settings(account);
    return own ? own->media.video.hd_accelerate : CALL_S_CFG_HD_ACCELERATE{};
}

void set_camera_orientation(uint32_t account, uint32_t camera, const call_s_video_orient* orientation) {
    UserSettings* own = user_settings(account);
    if (!own || !orientation) {
        LOG_WARNING("invalid video orient info pstVideoOrient is null");
        return;
    }
    own->media.video_index = camera;
    own->media.orientation = *orientation;
}

}  // namespace zan::config
