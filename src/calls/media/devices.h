// Microphone, loudspeaker, camera and recorder of a call. Call 0 means the devices themselves, whatever the call.
//
// For the call thread. A result is 0 or one of zan_call/errors.h.
#pragma once

#include <cstdint>

#include "common/chosen_devices.h"
#include "common/result.h"
#include "zan_call/config_records.h"

struct CALL_S_VIDEO_CONTROL;
struct call_s_video_orient;

namespace zan {

struct Call;

Result start_recording(uint32_t call_id, const char* file, const CALL_S_CFG_RECORD_FILE* format, bool with_video);
Result stop_recording(uint32_t call_id);
Result end_recording(Call& call);  // its user hears when a part of it is missing

Result choose_camera(DeviceNumber camera);
Result follow_presentation_policy();  // a presentation that is shown follows its changed settings
// The angles for each way of holding the device; in a call it is held as it was at the beginning.
Result set_camera_orientation(uint32_t call_id, DeviceNumber camera, uint32_t account,
                              const call_s_video_orient* orient);
// A picture in place of the camera, or "" for the camera. Chosen in a call, all see it until the last call has ended.
Result set_capture_file(uint32_t call_id, const char* file);
Result set_capture_rotation(uint32_t call_id, DeviceNumber camera, uint32_t rotation);
Result set_display_rotation(uint32_t call_id, uint32_t window, uint32_t rotation);
Result control_video(const CALL_S_VIDEO_CONTROL* control);

}  // namespace zan
