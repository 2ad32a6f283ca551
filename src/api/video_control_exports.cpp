// Video of a call: adding and removing it, and how pictures are taken and shown.

#include "api/argument_checks.h"
#include "calls/changes/modify_call.h"
#include "calls/find_call.h"
#include "calls/media/devices.h"
#include "calls/media/mutes.h"
#include "calls/windows/windows.h"
#include "common/log.h"
#include "events/call_media.h"
#include "platform/media/media_api.h"
#include "service/client_work.h"
#include "zan_call/video.h"

using namespace zan;

namespace {

// Nobody waits for the answer: how it goes the client is told, also when it doesn't even begin.
void tell_refusal(uint32_t call_id, uint32_t result, uint32_t removes) {
    // Success is not told from here; the event below goes out only for a result other than 0.
    if (result == 0) return;
    const Call* call = find_call(call_id);
    // While the call exists, the client gets 1 in place of the exact code. If it is gone, the code
    // stays and the account is 0: a result of 7 is told as 1 for a living call and as 7 for a
    // missing one.
    if (call) result = 1;
    tell(events::video_modify_result, call_id, result, {call_id, result, removes, 0, 0, call ? call->account : 0});
}

void add_picture(uint32_t call_id) { tell_refusal(call_id, for_call<add_video>(call_id), 0); }
// The last argument marks a removal in the event: 1 here, 0 for adding and for answering a
// request.
void remove_picture(uint32_t call_id) { tell_refusal(call_id, for_call<remove_video>(call_id), 1); }

void answer_request(uint32_t call_id, uint32_t accept) {
    tell_refusal(call_id, for_call<answer_video_request>(call_id, accept), 0);
}

}  // namespace

// The work runs later, so the returned value can't say how add_video went. A refusal reaches the
// client as video_modify_result.
uint32_t zan_call_add_video(uint32_t callid) { return reported(run_later<add_picture>(callid)); }
uint32_t zan_call_del_video(uint32_t callid) { return reported(run_later<remove_picture>(callid)); }

uint32_t zan_call_reply_add_video(uint32_t callid, uint32_t is_accept) {
    return reported(run_later<answer_request>(callid, is_accept));
}

// Kept for old clients: the far end may always take its picture away.
uint32_t zan_call_reply_del_video(uint32_t, uint32_t) { return 0; }

uint32_t zan_call_media_mute_video(uint32_t callid, uint32_t is_mute) {
    return run<for_call<mute_video>>(is_mute, callid);
}

uint32_t zan_call_video_control(const CALL_S_VIDEO_CONTROL* control) {
    // Missing control data is replaced by one with all fields zero, so control_video gets no null.
    // It lives only until this function returns, which is enough because run is handed the pointer
    // and finishes first.
    constexpr CALL_S_VIDEO_CONTROL none{};
    return run<control_video>(control ? control : &none);
}

uint32_t zan_call_set_video_orient(uint32_t callid, uint32_t camera_index, const call_s_video_orient* orient) {
    return zan_call_set_video_orient_for_account(0, callid, camera_index, orient);
}

uint32_t zan_call_set_video_orient_for_account(uint32_t accountid, uint32_t callid, uint32_t camera_index,
                                               const call_s_video_orient* orient) {
    // The order changes here: the call comes first and the account third. Wrapping the camera
    // index in DeviceNumber sets it apart from the plain numbers around it.
    return run<set_camera_orientation>(callid, DeviceNumber{camera_index}, accountid, orient);
}

uint32_t zan_call_set_video_render(uint32_t callid, const call_s_video_render_info* render) {
    // Missing data gives a plain 1, not the parameter error that other functions here return. A
    // missing capture file name below is answered the same way.
    return render ? run<set_rendering>(callid, render) : 1;
}

uint32_t zan_call_set_display_rotation(uint32_t callid, uint32_t render_type, uint32_t rotation) {
    // Only the type is checked here; the rotation goes on as it came, and set_display_rotation has
    // to judge it.
    if (render_type >= CALL_E_VIDEOWND_BUTT) {
        LOG_ERROR("Invalid param, RenderType(%u) >= CALL_E_VIDEOWND_BUTT(%d)", render_type, CALL_E_VIDEOWND_BUTT);
        return CALL_E_ERR_PARAM_ERROR;
    }
    return run<set_display_rotation>(callid, render_type, rotation);
}

uint32_t zan_call_set_capture_rotation(uint32_t callid, uint32_t capture_index, uint32_t rotation) {
    return run<set_capture_rotation>(callid, DeviceNumber{capture_index}, rotation);
}

uint32_t zan_call_set_video_capture_file(uint32_t callid, const char* file_name) {
    return file_name ? run<set_capture_file>(callid, file_name) : 1;
}

static Result fit_picture(const Call& call, uint32_t mode) {
    enum Mode : uint32_t { whole = 0, filled = 1 };
    // Refused before the media are touched: 0 shows the whole picture and 1 fills, while 2 gives
    // the parameter error.
    if (mode != whole && mode != filled) return CALL_E_ERR_PARAM_ERROR;
    return media::fill_sent_pictures(call.media_session, mode == filled);
}

// for_call stands between: it takes the call's number and gives fit_picture the call itself, whose
// media session is needed.
uint32_t zan_call_set_video_collect_mode(uint32_t callid, uint32_t mode) {
    return run<for_call<fit_picture>>(callid, mode);
}

// This and the next three ignore their arguments and answer with not_built, unlike the old
// functions further down, which report success.
uint32_t zan_call_enable_cabac_encode(uint32_t, uint32_t, uint32_t) { return not_built(); }
uint32_t zan_call_set_h263plus_aux_enc_fmt(uint32_t) { return not_built(); }
uint32_t zan_call_set_redec_mode(uint32_t) { return not_built(); }
uint32_t zan_call_set_delayed_sendpkt(uint32_t) { return not_built(); }

// Kept for old clients: these do nothing.
uint32_t zan_call_set_vpuorder_enable(uint32_t) { return 0; }
uint32_t zan_call_set_mboile_video_orient(uint32_t, uint32_t, const call_s_video_orient*) { return 0; }
uint32_t zan_call_set_mboile_video_render(uint32_t, const call_s_video_render_info*) { return 0; }
