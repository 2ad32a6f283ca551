#include "calls/media/device_notices.h"

#include "calls/call_record.h"
#include "calls/find_call.h"
#include "common/during_run.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "events/events.h"
#include "platform/media/media_api.h"

namespace zan {

namespace {

using namespace media;

// The devices behind a terminal that is connected over the network may be others now.
DuringRun<uint32_t> thin_client_changed;

template <typename Work>
void for_each_account(Work work) {
    const bool several_users = CallConfigIsMutiUsed() != 0;
    for (uint32_t account = 0; account < (several_users ? account_count : 1); ++account)
        if (!several_users || CallConfigIsAccountEnable(account, protocol_sip)) work(account);
}

void read_abilities_again() { for_each_account(CallConfigSyncMediaAbility); }

std::vector<CALL_S_DEVICE_ENTRY> entries(const std::vector<Device>& devices) {
    std::vector<CALL_S_DEVICE_ENTRY> list(devices.size());
    for (size_t i = 0; i < devices.size(); ++i) {
        list[i].ucIndex = static_cast<uint8_t>(devices[i].index);
        list[i].ulOrientation = devices[i].orientation;
        copy_text(list[i].acName, devices[i].name);
    }
    return list;
}

void take(const FileEnded& n) {
    MEDIA_EndPlayFile(n.value, 0);
    CALL_NotifyAudioEndPlayFile(n.value);
}

void take(const AudioDevicesChanged& n) {
    const auto inputs = entries(n.inputs), outputs = entries(n.outputs);
    if (CALL_NotifyAudioIODeviceChange(static_cast<uint8_t>(inputs.size()), static_cast<uint8_t>(outputs.size()),
                                       inputs.data(), outputs.data()) == 0)
        read_abilities_again();
}
void take(const AudioInputChanged&) {
    read_abilities_again();
    CALL_NotifyAudioInputDeviceChange();
}
void take(const AudioOutputChanged&) {
    read_abilities_again();
    CALL_NotifyAudioOutputDeviceChange();
}

void take(const CamerasChanged& n) {
    const CALL_S_BASIC_CALL* call = find_call_of_session(n.session);
    const auto cameras = entries(n.cameras);
    if (CALL_NotifyVideoCaptureDeviceChange(call ? call->ulCallID : 0, static_cast<uint8_t>(cameras.size()),
                                            cameras.data(), call && n.device_lost) == 0)
        CallConfigSyncMediaAbility(call ? call->account : 0);
}

void take(const MobileRouteChanged& n) {
    for_each_account([&](uint32_t account) { CALL_NotifyMobileRouteChange(account, n.value); });
}
void take(const DeviceStatusChanged& n) {
    for_each_account([&](uint32_t account) { CALL_NotifyDeviceStatusChange(account, n.value); });
}

void take(const MicVolumeChanged& n) { CALL_NotifyMicVolumeChange(n.value); }
void take(const SpeakerVolumeChanged& n) { CALL_NotifySpkVolumeChange(n.value); }
void take(const MicMuteChanged& n) { CALL_NotifyMicMuteChange(n.value); }
void take(const SpeakerMuteChanged& n) { CALL_NotifySpkMuteChange(n.value); }
void take(const AudioUnitReady&) { CALL_NotifyAudioUnitInit(); }
void take(const InputDeviceFailed&) { CALL_NotifySetInDeviceErr(); }
void take(const OutputDeviceFailed&) { CALL_NotifySetOutDeviceErr(); }

void take(const ThinClientVersion& n) { CALL_NotifyVMTCVerInfo(n.value); }
void take(const ThinClientConnected& n) { *thin_client_changed = CALL_NotifyVMTCConnect(n.value) == 0; }
void take(const ThinClientGone& n) { *thin_client_changed = CALL_NotifyVMTCDisConnect(n.value) == 0; }

// The client learns of it when it asks for its devices the next time.
void take(const AudioSchemeChanged&) { CallConfigSetAudioSchemeEnable(1); }

void take(const auto& notice) { LOG_DEBUG("notice %u needs nothing", notice.type); }

}  // namespace

void on_device_notice(const media::Notice& notice) {
    std::visit([](const auto& one) { take(one); }, notice);
}

uint32_t CallServiceAudioSchemeChangeNtf() { return Call_NotifyAudioSchemeChangeToWMM(); }

uint32_t CallServiceGetVMTCChanged() { return *thin_client_changed; }
void CallServiceSetVMTCChanged(uint32_t changed) { *thin_client_changed = changed; }

}  // namespace zan
