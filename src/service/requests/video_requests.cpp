// Settings of the camera and its picture.

#include "adapters/media/media_adapter.h"
#include "calls/changes/modify_call.h"
#include "calls/find_call.h"
#include "calls/media/devices.h"
#include "calls/media/engine.h"
#include "config/config_readers.h"
#include "events/call_media.h"
#include "service/requests/request_rows.h"
#include "zan_call/event_ids.h"
#include "zan_call/media.h"
#include "zan_call/video.h"

namespace zan {
namespace {

// The choice goes into the configuration first. If it can't be set now, the answer is still 0 and
// the stored value is all that has changed.
void choose_camera(Request& request) {
    config::set_camera(request.p2(), request.p1());
    request.reply(config::can_be_set_now(request.p2()) ? zan::choose_camera(request.p1()) : 0);
}

// The answer's result is 0 in any case; the camera stays 0 if the configuration writes none.
void get_camera(Request& request) {
    uint32_t camera = 0;
    config::get_camera(request.p1(), &camera);
    request.reply_record(0, camera);
}

void get_acceleration(Request& request) {
    CALL_S_CFG_HD_ACCELERATE switches{};
    config::get_hd_acceleration(request.p1(), &switches);
    request.reply_record(0, switches);
}

// Unlike the two getters above, this one passes on the engine's own result. The record goes along
// even after an error, zeroed where nothing was written.
void get_picture_settings(Request& request) {
    call_s_hardware_params params{};
    const uint32_t result = engine::get_hardware_parameters(&params);
    request.reply_record(result, params);
}

// Nobody waits for the answer: how it goes the client is told, also when it doesn't even begin.
template <auto change, uint32_t removes>
void change_video(Request& request) {
    const uint32_t call_id = request.p1();
    uint32_t result = 0;
    // Decided at compile time: a change that can be called with two numbers also gets p2, any
    // other gets the call's number alone.
    if constexpr (std::is_invocable_v<decltype(change), uint32_t, uint32_t>)
        result = change(call_id, request.p2());
    else
        result = change(call_id);
    if (result == 0) return;
    // The call is looked up after the change has failed. If it exists, the client is told 1 in
    // place of the actual error; if not, the error stays and the account is 0. Say removing video
    // from call 7 fails with 5: the event carries {7, 1, 1, 0, 0, account} if the call exists, {7,
    // 5, 1, 0, 0, 0} otherwise.
    const Call* call = find_call(call_id);
    if (call) result = 1;
    tell(events::video_modify_result, call_id, result, {call_id, result, removes, 0, 0, call ? call->account : 0});
}

constexpr RequestRow rows[] = {
    {CALL_E_MSG_CALL_ADD_VIDEO_REQUEST, change_video<for_call<add_video>, 0>},
    {CALL_E_MSG_CALL_DEL_VIDEO_REQUEST, change_video<for_call<remove_video>, 1>},
    {CALL_E_MSG_CALL_ADD_VIDEO_RESPONSE, change_video<for_call<answer_video_request>, 0>},
    {CALL_E_MSG_MPROC_SET_VIDEO_INDEX, choose_camera},
    {CALL_E_MSG_MPROC_GET_VIDEO_INDEX, get_camera},
    {CALL_E_MSG_MPROC_GET_HDACCELERATE, get_acceleration},
    {CALL_E_MSG_MPROC_SET_HARDWARE_PARAMS, answer<engine::set_hardware_parameters>},
    {CALL_E_MSG_MPROC_GET_HARDWARE_PARAMS, get_picture_settings},
    {CALL_E_MSG_MPROC_SET_VIDEOMUTE_SWITCH, answer<for_call<mute_video>>},
    {CALL_E_MSG_MPROC_VIDEO_CONTROL, answer<control_video>},
    {CALL_E_MSG_MPROC_SET_VIDEO_ORIENT, answer<set_camera_orientation>},
    {CALL_E_MSG_MPROC_SET_CAPTURE_ROTATION, answer<set_capture_rotation>},
    {CALL_E_MSG_MPROC_SET_DISPLAY_ROTATION, answer<set_display_rotation>},
    {CALL_E_MSG_MPROC_SET_VIDEO_CAPTURE_FILE, answer<set_capture_file>},
    {CALL_E_MSG_MPROC_SET_VIDEO_RESIZE_MODE, answer<for_call<set_video_resize_mode>>},
};

}  // namespace

constinit const std::span<const RequestRow> video_requests(rows);

}  // namespace zan
