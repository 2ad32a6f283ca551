// Which microphone, loudspeaker and camera a client uses.

#include <algorithm>

#include "adapters/media/media_adapter.h"
#include "api/device_requests.h"
#include "calls/media/devices.h"
#include "common/as_number.h"
#include "common/log.h"
#include "config/config_readers.h"
#include "platform/media/media_api.h"
#include "settings/account_reload.h"
#include "zan_call/media.h"

using namespace zan;

namespace {

void list_devices(uint32_t kind, uint32_t account, DeviceList* devices) {
    constexpr DeviceList MediaSettings::* lists[] = {&MediaSettings::microphones, &MediaSettings::speakers,
                                                     &MediaSettings::cameras};
    const MediaSettings* media = config::media_settings_of(account);
    if (media && kind < std::size(lists)) *devices = media->*lists[kind];
}

using Kind = DeviceNumber ChosenDevices::*;

bool is_plugged_in(Kind kind, DeviceNumber device) {
    media::AudioAbilities sound;
    media::VideoAbilities pictures;
    logged(media::get_audio_capabilities(&sound));
    logged(media::get_video_capabilities(&pictures));
    const auto& devices = kind == &ChosenDevices::microphone    ? sound.inputs
                          : kind == &ChosenDevices::loudspeaker ? sound.outputs
                                                                : pictures.cameras;
    return std::ranges::count(devices, device, &media::Device::number) != 0;
}

// Kept for the account, and used at once when its settings are the ones in use.
template <Kind kind, auto use>
uint32_t choose(uint32_t account, uint32_t number) {
    const DeviceNumber device{number};
    if (device != DeviceNumber::usual && !is_plugged_in(kind, device)) return media::no_device;
    if (can_be_set_now(account))
        if (const uint32_t refused = use(device)) return refused;
    config::choose_device(account, kind, device);
    return 0;
}

template <Kind kind>
void tell_choice(uint32_t account, uint32_t* device) {
    *device = as_number(config::chosen_devices(account).*kind);
}

uint32_t choose_audio_route(uint32_t account, uint32_t route) {
    if (can_be_set_now(account))
        if (const uint32_t refused = media::set_audio_route(route)) return refused;
    config::set_audio_route(account, route);
    return 0;
}

}  // namespace

uint32_t zan_call_media_get_devices(uint32_t* count, CALL_S_DEVICE_INFO* devices, uint32_t device_type) {
    return zan_call_media_get_account_devices(0, count, devices, device_type);
}

uint32_t zan_call_media_get_account_devices(uint32_t accountid, uint32_t* count, CALL_S_DEVICE_INFO* devices,
                                            uint32_t device_type) {
    if (!count || !devices || device_type >= CALL_E_CALL_DEVICE_BUTT) {
        LOG_ERROR("Invalid param, puiNum:%p, deviceinfo:%p, devicetype:%u", static_cast<void*>(count),
                  static_cast<void*>(devices), device_type);
        return CALL_E_ERR_PARAM_ERROR;
    }
    DeviceList found;
    const uint32_t result = run<list_devices>(device_type, accountid, &found);
    if (result == 0) {
        std::copy_n(found.devices.begin(), std::min<size_t>(*count, found.devices.size()), devices);
        *count = found.count;
    }
    return result;
}

uint32_t zan_call_media_set_mic_index(uint32_t index) { return zan_call_media_set_account_mic_index(0, index); }
uint32_t zan_call_media_set_speak_index(uint32_t index) { return zan_call_media_set_account_speak_index(0, index); }
uint32_t zan_call_media_set_video_index(uint32_t index) { return zan_call_media_set_account_video_index(0, index); }

uint32_t zan_call_media_set_account_mic_index(uint32_t accountid, uint32_t index) {
    return without_reason(run<choose<&ChosenDevices::microphone, engine::choose_microphone>>(accountid, index));
}

uint32_t zan_call_media_set_account_speak_index(uint32_t accountid, uint32_t index) {
    return without_reason(run<choose<&ChosenDevices::loudspeaker, engine::choose_loudspeaker>>(accountid, index));
}

uint32_t zan_call_media_set_account_video_index(uint32_t accountid, uint32_t index) {
    return without_reason(run<choose<&ChosenDevices::camera, choose_camera>>(accountid, index));
}

uint32_t zan_call_media_get_mic_index(uint32_t* index) { return zan_call_media_get_account_mic_index(0, index); }
uint32_t zan_call_media_get_speak_index(uint32_t* index) { return zan_call_media_get_account_speak_index(0, index); }
uint32_t zan_call_media_get_video_index(uint32_t* index) { return zan_call_media_get_account_video_index(0, index); }

uint32_t zan_call_media_get_account_mic_index(uint32_t accountid, uint32_t* index) {
    return run<tell_choice<&ChosenDevices::microphone>>(accountid, index);
}

uint32_t zan_call_media_get_account_speak_index(uint32_t accountid, uint32_t* index) {
    return run<tell_choice<&ChosenDevices::loudspeaker>>(accountid, index);
}

uint32_t zan_call_media_get_account_video_index(uint32_t accountid, uint32_t* index) {
    return run<tell_choice<&ChosenDevices::camera>>(accountid, index);
}

uint32_t zan_call_media_set_audio_indev(uint32_t route) { return run<engine::set_input_direction>(route); }

uint32_t zan_call_media_set_audio_outdev(uint32_t route) { return run<engine::set_output_direction>(route); }

uint32_t zan_call_set_mobile_audio_route(uint32_t route) { return zan_call_set_account_mobile_audio_route(0, route); }

uint32_t zan_call_set_account_mobile_audio_route(uint32_t accountid, uint32_t route) {
    return run<choose_audio_route>(accountid, route);
}

uint32_t zan_call_get_mobile_audio_route(uint32_t* route) { return run<media::get_audio_route>(route); }

uint32_t zan_call_get_audio_mode(uint32_t* mode) {
    if (!mode) {
        LOG_ERROR("Invalid param, puiAuidoMode NULL !");
        return CALL_E_ERR_MESSAGE_ERROR;
    }
    return with_call_codes(run<media::get_audio_mode>(mode));
}

uint32_t zan_call_media_enable_audioengine(uint32_t enable) { return run<media::switch_sound>(enable != 0); }
