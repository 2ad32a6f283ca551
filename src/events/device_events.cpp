// Microphones, loudspeakers and cameras of this machine.

#include <algorithm>

#include "common/log.h"
#include "common/text.h"
#include "events/events.h"
#include "events/post_event.h"

namespace zan {

uint32_t CALL_NotifyMobileRouteChange(uint32_t account, uint32_t route) {
    return post_event(CALL_E_EVT_MOBILE_ROUTE_CHANGE, {account, route});
}

uint32_t CALL_NotifyAudioEndPlayFile(uint32_t handle) { return post_event(CALL_E_EVT_AUDIO_END_FILE, {handle}); }
uint32_t CALL_NotifySpkVolumeChange(uint32_t volume) { return post_event(CALL_E_EVT_SPKDEV_VOLUME_CHANGE, {volume}); }
uint32_t CALL_NotifyMicVolumeChange(uint32_t volume) { return post_event(CALL_E_EVT_MICDEV_VOLUME_CHANGE, {volume}); }
uint32_t CALL_NotifySpkMuteChange(uint32_t is_mute) { return post_event(CALL_E_EVT_SPKDEV_MUTE_CHANGE, {is_mute}); }
uint32_t CALL_NotifyMicMuteChange(uint32_t is_mute) { return post_event(CALL_E_EVT_MICDEV_MUTE_CHANGE, {is_mute}); }

uint32_t CALL_NotifyMicMuteState(uint32_t call_id, uint32_t is_mute) {
    return post_event(CALL_E_EVT_MIC_MUTE_STATE_IND, {call_id, is_mute});
}

uint32_t CALL_NotifyAudioUnitInit() { return post_event(CALL_E_EVT_AUDIO_UNIT_INIT); }
uint32_t CALL_NotifySetInDeviceErr() { return post_event(CALL_E_EVT_AUDIO_SET_INDEVICE_ERR); }
uint32_t CALL_NotifySetOutDeviceErr() { return post_event(CALL_E_EVT_AUDIO_SET_OUTDEVICE_ERR); }
uint32_t CALL_NotifyAudioInputDeviceChange() { return post_event(CALL_E_EVT_AUDIO_INPUT_DEVICE_CHANGED); }
uint32_t CALL_NotifyAudioOutputDeviceChange() { return post_event(CALL_E_EVT_AUDIO_OUTPUT_DEVICE_CHANGED); }
uint32_t Call_NotifyAudioSchemeChangeToWMM() { return post_event(CALL_E_EVT_AUDIOSCHEME_CHANGETOWMM); }

static uint8_t copy_devices(CALL_S_DEVICE_ENTRY (&list)[CALL_D_MAX_DEVICES], const CALL_S_DEVICE_ENTRY* devices,
                            uint8_t count, const char* kind) {
    if (count > CALL_D_MAX_DEVICES) {
        LOG_INFO("%s number over %d", kind, CALL_D_MAX_DEVICES);
        count = CALL_D_MAX_DEVICES;
    }
    if (devices) std::copy_n(devices, count, list);
    return count;
}

uint32_t CALL_NotifyAudioIODeviceChange(uint8_t input_count, uint8_t output_count, const CALL_S_DEVICE_ENTRY* inputs,
                                        const CALL_S_DEVICE_ENTRY* outputs) {
    CALL_S_AUDIO_DEVICE_LIST list{};
    list.ucInputNum = copy_devices(list.astInput, inputs, input_count, "audio input devices");
    list.ucOutputNum = copy_devices(list.astOutput, outputs, output_count, "audio output devices");
    return post_event(CALL_E_EVT_AUDIO_DEVICE_CHANGED, {}, list);
}

uint32_t CALL_NotifyVideoCaptureDeviceChange(uint32_t call_id, uint8_t count, const CALL_S_DEVICE_ENTRY* devices,
                                             uint32_t is_device_lost) {
    CALL_S_VIDEO_DEVICE_LIST list{};
    list.ucCaptureNum = copy_devices(list.astCapture, devices, count, "video capture");
    return post_event(CALL_E_EVT_VIDEO_DEVICE_CHANGED, {call_id, is_device_lost}, list);
}

uint32_t CALL_NotifyDeviceStatusChange(uint32_t kind, uint32_t status) {
    return post_event(CALL_E_EVT_DEVICE_STATUS_CHANGE, {status, kind});
}

uint32_t CALL_NotifyVolumeScaleNotify(uint32_t id, uint32_t value, float scale) {
    return post_event(CALL_E_EVT_VOLUMESCALE_CHANGE_NTF, {id}, CALL_S_VOLUME_SCALE{value, scale});
}

uint32_t CALL_NotifyVMTCVerInfo(uint32_t version) { return post_event(CALL_E_EVT_VMTC_VERSION_INFO, {version}); }
uint32_t CALL_NotifyVMTCDisConnect(uint32_t value) { return post_event(CALL_E_EVT_VMTC_DISCONNECT, {value}); }
uint32_t CALL_NotifyVMTCConnect(uint32_t value) { return post_event(CALL_E_EVT_VMTC_CONNECTOK, {value}); }

}  // namespace zan
