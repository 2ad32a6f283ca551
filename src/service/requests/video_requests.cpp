// Settings of the camera and its picture. There is no video yet: what would show or send one is refused.

#include "adapters/media/media_adapter.h"
#include "calls/find_call.h"
#include "calls/media/devices.h"
#include "calls/media/engine.h"
#include "config/config_readers.h"
#include "service/requests/request_rows.h"
#include "zan_call/event_ids.h"
#include "zan_call/media.h"
#include "zan_call/video.h"

namespace zan {
namespace {

void choose_camera(Request& request) {
    CallConfigSetVideoIndex(request.p2(), request.p1());
    request.reply(CallConfigMultUserCheckCanSet(request.p2()) ? CallBasicSetVideoIndex(request.p1()) : 0);
}

void get_camera(Request& request) {
    uint32_t camera = 0;
    CallConfigGetVideoIndex(request.p1(), &camera);
    request.reply_record(0, camera);
}

void get_acceleration(Request& request) {
    CALL_S_CFG_HD_ACCELERATE switches{};
    CallConfigGetHdAccelerate(request.p1(), &switches);
    request.reply_record(0, switches);
}

void get_picture_settings(Request& request) {
    call_s_hardware_params params{};
    const uint32_t result = MprocGetHardwareParams(&params);
    request.reply_record(result, params);
}

constexpr RequestRow rows[] = {
    {CALL_E_MSG_MPROC_SET_VIDEO_INDEX, choose_camera},
    {CALL_E_MSG_MPROC_GET_VIDEO_INDEX, get_camera},
    {CALL_E_MSG_MPROC_GET_HDACCELERATE, get_acceleration},
    {CALL_E_MSG_MPROC_SET_HARDWARE_PARAMS, answer<MprocSetHardwareParams>},
    {CALL_E_MSG_MPROC_GET_HARDWARE_PARAMS, get_picture_settings},
    {CALL_E_MSG_MPROC_SET_VIDEOMUTE_SWITCH, answer<for_call<CallBasicSetVideoMute>>},
    {CALL_E_MSG_MPROC_VIDEO_CONTROL, answer<CallBasicVideoControl>},
    {CALL_E_MSG_MPROC_SET_VIDEO_ORIENT, answer<CallBasicSetVideoOrient>},
    {CALL_E_MSG_MPROC_SET_CAPTURE_ROTATION, answer<CallBasicSetCaptureRotation>},
    {CALL_E_MSG_MPROC_SET_DISPLAY_ROTATION, answer<CallBasicSetDisplayRotation>},
    {CALL_E_MSG_MPROC_SET_VIDEO_CAPTURE_FILE, answer<CallBasicSetVideoCaptureFile>},
    {CALL_E_MSG_MPROC_SET_VIDEO_RESIZE_MODE, answer<for_call<CallBasicSetVideoResizeMode>>},
};

}  // namespace

constinit const std::span<const RequestRow> video_requests(rows);

}  // namespace zan
