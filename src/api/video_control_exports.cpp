// Video of a call: adding and removing it, and how pictures are taken and shown.

#include "api/request_frame.h"
#include "common/log.h"
#include "zan_call/video.h"

using namespace zan;

uint32_t zan_call_add_video(uint32_t callid) { return reported(post(CALL_E_MSG_CALL_ADD_VIDEO_REQUEST, {callid})); }
uint32_t zan_call_del_video(uint32_t callid) { return reported(post(CALL_E_MSG_CALL_DEL_VIDEO_REQUEST, {callid})); }

uint32_t zan_call_reply_add_video(uint32_t callid, uint32_t is_accept) {
    return reported(post(CALL_E_MSG_CALL_ADD_VIDEO_RESPONSE, {callid, is_accept}));
}

uint32_t zan_call_reply_del_video(uint32_t callid, uint32_t is_accept) {
    return reported(post(CALL_E_MSG_CALL_DEL_VIDEO_RESPONSE, {callid, is_accept}));
}

uint32_t zan_call_media_mute_video(uint32_t callid, uint32_t is_mute) {
    return ask(CALL_E_MSG_MPROC_SET_VIDEOMUTE_SWITCH, {is_mute, callid});
}

uint32_t zan_call_video_control(const CALL_S_VIDEO_CONTROL* control) {
    return ask(CALL_E_MSG_MPROC_VIDEO_CONTROL, {}, control ? *control : CALL_S_VIDEO_CONTROL{});
}

uint32_t zan_call_set_video_orient(uint32_t callid, uint32_t camera_index, const call_s_video_orient* orient) {
    return ask(CALL_E_MSG_MPROC_SET_VIDEO_ORIENT, {callid, camera_index}, orient);
}

uint32_t zan_call_set_video_orient_for_account(uint32_t accountid, uint32_t callid, uint32_t camera_index,
                                               const call_s_video_orient* orient) {
    return ask(CALL_E_MSG_MPROC_SET_VIDEO_ORIENT, {callid, camera_index, accountid},
               orient ? MessageData(orient) : MessageData());
}

uint32_t zan_call_set_video_render(uint32_t callid, const call_s_video_render_info* render) {
    return ask(CALL_E_MSG_MPROC_SET_VIDEO_RENDER, {callid}, {render, 1});
}

uint32_t zan_call_set_display_rotation(uint32_t callid, uint32_t render_type, uint32_t rotation) {
    if (render_type >= CALL_E_VIDEOWND_BUTT) {
        LOG_ERROR("Invalid param, RenderType(%u) >= CALL_E_VIDEOWND_BUTT(%d)", render_type, CALL_E_VIDEOWND_BUTT);
        return CALL_E_ERR_PARAM_ERROR;
    }
    return ask(CALL_E_MSG_MPROC_SET_DISPLAY_ROTATION, {callid, render_type, rotation});
}

uint32_t zan_call_set_capture_rotation(uint32_t callid, uint32_t capture_index, uint32_t rotation) {
    return ask(CALL_E_MSG_MPROC_SET_CAPTURE_ROTATION, {callid, capture_index, rotation});
}

uint32_t zan_call_set_video_capture_file(uint32_t callid, const char* file_name) {
    return ask(CALL_E_MSG_MPROC_SET_VIDEO_CAPTURE_FILE, {callid}, {file_name, 1});
}

uint32_t zan_call_set_video_collect_mode(uint32_t callid, uint32_t mode) {
    return ask(CALL_E_MSG_MPROC_SET_VIDEO_RESIZE_MODE, {callid, mode});
}

uint32_t zan_call_enable_cabac_encode(uint32_t callid, uint32_t enable, uint32_t media_type) {
    return post(CALL_E_MSG_CALL_SET_CABAC_ENCODE, {callid, enable, media_type});
}

uint32_t zan_call_set_h263plus_aux_enc_fmt(uint32_t flag) { return post(CALL_E_MSG_MEDIA_H263PLUS_ENC_FMT, {flag}); }
uint32_t zan_call_set_redec_mode(uint32_t flag) { return post(CALL_E_MSG_MEDIA_REDEC_MODE, {flag}); }
uint32_t zan_call_set_delayed_sendpkt(uint32_t flag) { return post(CALL_E_MSG_MEDIA_DELAY_PKTMODE, {flag}); }
uint32_t zan_call_set_vpuorder_enable(uint32_t enable) { return ask(CALL_E_MSG_SET_VPUORDER_ENABLE, {enable}); }

uint32_t zan_call_set_mboile_video_orient(uint32_t, uint32_t, const call_s_video_orient*) { return 0; }
uint32_t zan_call_set_mboile_video_render(uint32_t, const call_s_video_render_info*) { return 0; }
