// Microphones, loudspeakers and cameras of this machine.
#pragma once

#include "events/event.h"

namespace zan::events {

inline constexpr Event<CALL_S_AUDIO_DEVICE_LIST> audio_devices_changed{CALL_E_EVT_AUDIO_DEVICE_CHANGED};
inline constexpr Event<> audio_input_changed{CALL_E_EVT_AUDIO_INPUT_DEVICE_CHANGED};
inline constexpr Event<> audio_output_changed{CALL_E_EVT_AUDIO_OUTPUT_DEVICE_CHANGED};
// Of a call, if it uses them; whether it has lost its camera
inline constexpr Event<CallId, Flag, CALL_S_VIDEO_DEVICE_LIST> cameras_changed{CALL_E_EVT_VIDEO_DEVICE_CHANGED};
inline constexpr Event<AccountId, Value> mobile_route_changed{CALL_E_EVT_MOBILE_ROUTE_CHANGE};

inline constexpr Event<> set_input_device_failed{CALL_E_EVT_AUDIO_SET_INDEVICE_ERR};
inline constexpr Event<> set_output_device_failed{CALL_E_EVT_AUDIO_SET_OUTDEVICE_ERR};

inline constexpr Event<Value> speaker_volume_changed{CALL_E_EVT_SPKDEV_VOLUME_CHANGE};
inline constexpr Event<Value> mic_volume_changed{CALL_E_EVT_MICDEV_VOLUME_CHANGE};
inline constexpr Event<Flag> speaker_mute_changed{CALL_E_EVT_SPKDEV_MUTE_CHANGE};
inline constexpr Event<Flag> mic_mute_changed{CALL_E_EVT_MICDEV_MUTE_CHANGE};
inline constexpr Event<Value> audio_file_ended{CALL_E_EVT_AUDIO_END_FILE};  // its handle

}  // namespace zan::events
