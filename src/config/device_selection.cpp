// Microphones, speakers and cameras: which there are, and which one was chosen.

#include "common/log.h"
#include "config/config_readers.h"
#include "config/read.h"

namespace zan::config {

namespace {

// The choice of one user is also the one that a new user starts with.
void choose(uint32_t account, auto keep) {
    for (UserSettings* settings : {user_settings(account), shared_settings()})
        if (settings) keep(settings->media);
}

}  // namespace

ChosenDevices chosen_devices(uint32_t account) { return media_setting<&MediaSettings::chosen>(account); }

void choose_device(uint32_t account, DeviceNumber ChosenDevices::* kind, DeviceNumber device) {
    choose(account, [&](MediaSettings& media) { media.chosen.*kind = device; });
}

void set_audio_route(uint32_t account, uint32_t route) {
    choose(account, [&](MediaSettings& media) { media.mobile_audio_route = route; });
}

CALL_S_CFG_HD_ACCELERATE hd_acceleration(uint32_t account) {
    const UserSettings* own = user_settings(account);
    return own ? own->media.video.hd_accelerate : CALL_S_CFG_HD_ACCELERATE{};
}

void set_camera_orientation(uint32_t account, DeviceNumber camera, const call_s_video_orient* orientation) {
    UserSettings* own = user_settings(account);
    if (!own || !orientation) {
        LOG_WARNING("invalid video orient info pstVideoOrient is null");
        return;
    }
    own->media.chosen.camera = camera;
    own->media.orientation = *orientation;
}

}  // namespace zan::config
