/*
 * Turns what the media engine notices about sound devices, cameras and played files into events
 * for the client. The kind of notice picks the overload of take that handles it, and a kind
 * without one is dropped. Where the set of devices or the chosen one changes, the media abilities
 * of the accounts are also read again; volumes, mutes and failures are only passed on. Nothing is
 * kept here from one notice to the next.
 */
#include "calls/media/device_notices.h"

#include <algorithm>

#include "calls/call_record.h"
#include "calls/find_call.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/devices.h"
#include "platform/media/media_api.h"

namespace zan {

namespace {

using namespace media;

// With a single user the work is done for account 0 without asking whether it is enabled. With
// several, it is done for those accounts that are enabled for SIP, which may be none.
template <typename Work>
void for_each_account(Work work) {
    const bool several_users = config::has_several_users();
    for (uint32_t account = 0; account < (several_users ? account_count : 1); ++account)
        if (!several_users || config::is_account_enabled(account, Protocol::sip)) work(account);
}

void read_abilities_again() {
    for_each_account([](uint32_t account) { logged(config::take_over_media_abilities(account)); });
}

// How many of them the client hears of.
uint8_t show(const std::vector<Device>& devices, CALL_S_DEVICE_ENTRY (&list)[CALL_D_MAX_DEVICES], const char* kind) {
    // Devices beyond the end of the list are left out and logged; the returned count is that of
    // the entries filled, not of the devices found.
    if (devices.size() > std::size(list)) LOG_INFO("%s number over %d", kind, CALL_D_MAX_DEVICES);
    const size_t count = std::min(devices.size(), std::size(list));
    for (size_t i = 0; i < count; ++i) {
        list[i].ucIndex = static_cast<uint8_t>(devices[i].number);
        list[i].ulOrientation = devices[i].orientation;
        copy_text(list[i].acName, devices[i].name);
    }
    return static_cast<uint8_t>(count);
}

// The engine is told to stop the file even though it has ended, and the client hears of it whether
// or not that works.
void take(const FileEnded& n) {
    logged(media::stop_file(n.value));
    tell(events::audio_file_ended, n.value);
}

// The list starts out zeroed, so entries behind the two counts stay empty.
void take(const AudioDevicesChanged& n) {
    CALL_S_AUDIO_DEVICE_LIST list{};
    list.ucInputNum = show(n.inputs, list.astInput, "audio input devices");
    list.ucOutputNum = show(n.outputs, list.astOutput, "audio output devices");
    tell(events::audio_devices_changed, list);
    read_abilities_again();
}
void take(const AudioInputChanged&) {
    read_abilities_again();
    tell(events::audio_input_changed);
}
void take(const AudioOutputChanged&) {
    read_abilities_again();
    tell(events::audio_output_changed);
}

// The client gets call number 0 and false when no camera was lost, or when no call was sending its
// main picture. If several calls were, only the first one found is named.
void take(const CamerasChanged& n) {
    // A camera that is gone concerns the call in which its user was seen.
    const auto shows_user = [](const Call& call) { return call.media.is_started(main_video, send); };
    const Call* call = n.device_lost ? first_call(shows_user) : nullptr;
    CALL_S_VIDEO_DEVICE_LIST list{};
    list.ucCaptureNum = show(n.cameras, list.astCapture, "video capture");
    tell(events::cameras_changed, call ? call->id : 0, call != nullptr, list);
    read_abilities_again();
}

// The notice names no account, so the client gets one event for each account in use.
void take(const MobileRouteChanged& n) {
    for_each_account([&](uint32_t account) { tell(events::mobile_route_changed, account, n.value); });
}

void take(const MicVolumeChanged& n) { tell(events::mic_volume_changed, n.value); }
void take(const SpeakerVolumeChanged& n) { tell(events::speaker_volume_changed, n.value); }
void take(const MicMuteChanged& n) { tell(events::mic_mute_changed, n.value); }
void take(const SpeakerMuteChanged& n) { tell(events::speaker_mute_changed, n.value); }
void take(const InputDeviceFailed&) { tell(events::set_input_device_failed); }
void take(const OutputDeviceFailed&) { tell(events::set_output_device_failed); }

}  // namespace

// The check is made while compiling: a new kind of notice builds without a handler and is then
// silently ignored. A new take has to stand above this function to be found.
void on_device_notice(const media::Notice& notice) {
    std::visit(
        [](const auto& one) {
            if constexpr (requires { take(one); }) take(one);
        },
        notice);
}

}  // namespace zan
