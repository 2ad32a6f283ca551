// Microphone, loudspeaker, camera and recorder of a call. Call 0 means the devices themselves, whatever the call.
//
// For the call thread. A result is 0 or one of zan_call/errors.h.
#pragma once

#include <cstdint>

#include "zan_call/config_records.h"

struct CALL_S_VIDEO_CONTROL;
struct call_s_video_orient;

namespace zan {

struct CALL_S_BASIC_CALL;

uint32_t CallBasicSetMuteSpeak(uint32_t mute, CALL_S_BASIC_CALL& call);
uint32_t CallBasicSetMuteMic(uint32_t mute, CALL_S_BASIC_CALL& call);
uint32_t CallBasicSendMicMuteState(CALL_S_BASIC_CALL& call, uint32_t is_muted);  // shown to the far end

uint32_t CallBasicStartRecord(uint32_t call_id, const char* file, const CALL_S_CFG_RECORD_FILE* format,
                              uint32_t with_video);
uint32_t CallBasicStopRecord(uint32_t call_id);

// The far end sees nothing while it is on.
uint32_t CallBasicSetVideoMute(uint32_t mute, CALL_S_BASIC_CALL& call);
uint32_t CallBasicSetVideoIndex(uint32_t camera);
uint32_t CallBasicDoAuxDynamicClarityOrFluencyPolicy();  // a presentation that is shown follows its changed settings
uint32_t CallBasicSetVideoOrient(uint32_t call_id, uint32_t camera, uint32_t account,
                                 const call_s_video_orient* orient);
uint32_t CallBasicSetVideoCaptureFile(uint32_t call_id, const char* file);
uint32_t CallBasicSetCaptureRotation(uint32_t call_id, uint32_t camera, uint32_t rotation);
uint32_t CallBasicSetDisplayRotation(uint32_t call_id, uint32_t window, uint32_t rotation);
uint32_t CallBasicVideoControl(const CALL_S_VIDEO_CONTROL* control);

}  // namespace zan
