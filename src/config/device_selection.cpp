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

template <auto Member>
void chosen(uint32_t account, uint32_t* value) {
    const UserSettings* own = user_settings(account);
    if (own && value) *value = own->media.*Member;
}

template <auto Member>
void list(uint32_t account, uint32_t* count, CALL_S_DEVICE_INFO* devices) {
    const UserSettings* own = user_settings(account);
    if (!own || !count || !devices) {
        LOG_ERROR("ERROR PARAM NULL");
        return;
    }
    const DeviceList& known = own->media.*Member;
    *count = known.count;
    std::copy_n(known.devices.begin(), known.count, devices);
}

}  // namespace

void get_microphones(uint32_t account, uint32_t* count, CALL_S_DEVICE_INFO* devices) {
    list<&MediaSettings::microphones>(account, count, devices);
}

void get_loudspeakers(uint32_t account, uint32_t* count, CALL_S_DEVICE_INFO* devices) {
    list<&MediaSettings::speakers>(account, count, devices);
}

void get_cameras(uint32_t account, uint32_t* count, CALL_S_DEVICE_INFO* devices) {
    list<&MediaSettings::cameras>(account, count, devices);
}

void set_microphone(uint32_t account, uint32_t index) { choose<&MediaSettings::audio_input_index>(account, index); }

void get_microphone(uint32_t account, uint32_t* index) { chosen<&MediaSettings::audio_input_index>(account, index); }

void set_loudspeaker(uint32_t account, uint32_t index) { choose<&MediaSettings::audio_output_index>(account, index); }

void get_loudspeaker(uint32_t account, uint32_t* index) { chosen<&MediaSettings::audio_output_index>(account, index); }

void set_camera(uint32_t account, uint32_t index) {
    choose<&MediaSettings::video_index>(account, index);
    for (UserSettings* settings : {user_settings(account), shared_settings()})
        if (settings) std::memset(settings->media.camera_name, 0, sizeof(settings->media.camera_name));
}

void get_camera(uint32_t account, uint32_t* index) { chosen<&MediaSettings::video_index>(account, index); }

void set_audio_route(uint32_t account, uint32_t route) { choose<&MediaSettings::mobile_audio_route>(account, route); }

void get_hd_acceleration(uint32_t account, CALL_S_CFG_HD_ACCELERATE* switches) {
    const UserSettings* own = user_settings(account);
    if (own && switches) *switches = own->media.video.hd_accelerate;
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

void set_audio_scheme_changed(bool changed) {
    if (UserSettings* shared = shared_settings()) shared->media.audio_scheme_changed = changed;
}

bool audio_scheme_changed() {
    const UserSettings* shared = shared_settings();
    return shared ? shared->media.audio_scheme_changed : false;
}

}  // namespace zan::config
