// The camera of a call, and how it is held.

#include "adapters/media/media_adapter.h"
#include "calls/call_record.h"
#include "calls/find_call.h"
#include "calls/media/devices.h"
#include "calls/media/who_hears_whom.h"
#include "config/config_readers.h"
#include "zan_call/errors.h"
#include "zan_call/video.h"

namespace zan {

namespace {

// Runs on the call's session, or on the device for call 0.
template <typename Operation>
Result in_session(uint32_t call_id, Operation operation) {
    // Call 0 needs no record: the operation gets session 0, which stands for the device itself.
    if (call_id == 0) return operation(0);
    const Call* call = find_call(call_id);
    return call ? operation(call->media_session) : Result{CALL_E_ERR_CALLID_NOEXIT_ERROR};
}

}  // namespace

Result choose_camera(DeviceNumber camera) {
    // A call may have had one of its own; those that follow begin with this one.
    const Call* live = first_call([](const Call& call) { return call.state == CallState::live; });
    // A failure in the live call is only logged; the answer is that of the device, whose camera is
    // set in any case.
    if (live) logged(engine::choose_camera(live->media_session, camera));
    return engine::choose_camera(0, camera);
}

Result set_camera_orientation(uint32_t call_id, DeviceNumber camera, uint32_t account,
                              const call_s_video_orient* orient) {
    if (!orient) return CALL_E_ERR_PARAM_ERROR;
    if (call_id == 0) {
        // Without a call the orientation is stored with the account's settings and given to the
        // device at once. What the media engine answers is only logged, here as well as for a
        // call.
        config::set_camera_orientation(account, camera, orient);
        logged(engine::set_camera_orientation(0, camera, orient));
        return 0;
    }
    const Call* call = find_call(call_id);
    if (!call) return CALL_E_ERR_CALLID_NOEXIT_ERROR;
    // How the device is held comes from the call's own state, and only the three values for the
    // positions from the caller. With an orientation of 1, it is portrait that applies.
    const call_s_video_orient now{call->media.orientation, orient->portrait, orient->landscape, orient->seascape};
    logged(engine::set_camera_orientation(call->media_session, camera, &now));
    return 0;
}

Result set_capture_file(uint32_t call_id, const char* file) {
    if (!file) return CALL_E_ERR_PARAM_ERROR;
    if (call_id == 0) return engine::set_capture_file(file);
    if (const FoundCall call = look_up(call_id); !call) return call.error;
    // The file is checked before it is chosen, so an unreadable one leaves the shown picture as it
    // was. Without a call the device gets the file directly.
    if (const Result unreadable = engine::check_capture_file(file)) return unreadable;
    choose_shown_picture(file);
    return 0;
}

Result set_capture_rotation(uint32_t call_id, DeviceNumber camera, uint32_t rotation) {
    return in_session(call_id,
                      [&](uint32_t session) { return engine::set_capture_rotation(session, camera, rotation); });
}

Result set_display_rotation(uint32_t call_id, uint32_t window, uint32_t rotation) {
    return in_session(call_id,
                      [&](uint32_t session) { return engine::set_display_rotation(session, window, rotation); });
}

Result control_video(const CALL_S_VIDEO_CONTROL* control) {
    if (!control) return CALL_E_ERR_PARAM_ERROR;
    const Result refused =
        in_session(control->callid, [&](uint32_t session) { return engine::control_video(session, control); });
    Call* call = refused ? nullptr : find_call(control->callid);
    // Noted only when the media engine has accepted the request and it concerns the camera or the
    // encoder. Opening or starting clears the mark; an operation with neither of the two, such as
    // a mere stop, sets it.
    if (call && control->module & (media::capture_part | media::encoder_part))
        call->media.mutes.pictures_stopped = !(control->operation & (media::control_open | media::control_start));
    return refused;
}

}  // namespace zan
