// The client's windows and what is shown in them.

#include "api/device_requests.h"
#include "common/log.h"
#include "zan_call/video.h"

using namespace zan;

// Without a count the first window still travels.
static MessageData windows(const call_s_videownd_info* first, uint32_t count) {
    return rows(first, std::max(count, 1u));
}

static bool is_window_type(uint32_t type) {
    if (type >= CALL_E_VIDEOWND_BUTT)
        LOG_ERROR("Invalid param, wndtype(%u) >= CALL_E_VIDEOWND_BUTT(%d)", type, CALL_E_VIDEOWND_BUTT);
    return type < CALL_E_VIDEOWND_BUTT;
}

uint32_t zan_call_create_video_window(uint32_t count, const call_s_videownd_info* window) {
    return ask(CALL_E_MSG_CALL_CREATE_VIDEOWND, {count}, windows(window, count));
}

uint32_t zan_call_update_video_window(uint32_t count, const call_s_videownd_info* window, uint32_t callid) {
    return ask(CALL_E_MSG_CALL_UPDATE_VIDEOWND, {count, callid}, windows(window, count));
}

uint32_t zan_call_set_video_window(uint32_t count, const call_s_videownd_info* window, uint32_t callid) {
    return ask(CALL_E_MSG_CALL_UPDATE_VIDEOWND, {count, callid}, windows(window, count));
}

uint32_t zan_call_change_video_window(uint32_t control_type, const call_s_videownd_info* window) {
    return ask(CALL_E_MSG_CALL_CHANGE_VIDEOWND, {control_type}, window);
}

uint32_t zan_call_destroy_video_window(uint32_t wndtype) {
    if (!is_window_type(wndtype)) return CALL_E_ERR_PARAM_ERROR;
    return ask(CALL_E_MSG_CALL_DESTROY_VIDEOWND, {wndtype});
}

uint32_t zan_call_change_video_window_pos(uint32_t wndtype, const uint32_t* coordinate) {
    if (!is_window_type(wndtype)) return CALL_E_ERR_PARAM_ERROR;
    return ask(CALL_E_MSG_CALL_CHANGE_VIDEOWND_POS, {wndtype}, rows(coordinate, CALL_E_COORDINATE_BUTT));
}

uint32_t zan_call_change_video_window_type(uint32_t wndtype, uint32_t display_type) {
    if (!is_window_type(wndtype)) return CALL_E_ERR_PARAM_ERROR;
    return ask(CALL_E_MSG_CALL_CHANGE_VIDEOWND_DIS, {wndtype, display_type});
}

uint32_t zan_call_add_svc_video_window(uint32_t callid, const call_s_svc_videownd* window) {
    return ask(CALL_E_MSG_CALL_ADD_SVC_VIDEOWND, {callid}, window);
}

uint32_t zan_call_update_svc_video_window(uint32_t callid, const call_s_svc_videownd* window) {
    return ask(CALL_E_MSG_CALL_UPDATE_SVC_VIDEOWND, {callid}, window);
}

uint32_t zan_call_remove_svc_video_window(uint32_t callid, const call_s_svc_videownd* window) {
    return ask(CALL_E_MSG_CALL_REMOVE_SVC_VIDEOWND, {callid}, window);
}

uint32_t zan_call_open_preview(uint32_t window, uint32_t camera_index) {
    return zan_call_open_preview_for_account(0, window, camera_index);
}

uint32_t zan_call_open_preview_for_account(uint32_t accountid, uint32_t window, uint32_t camera_index) {
    return checked_result(request(CALL_E_MSG_CALL_OPEN_PREVIEWWND, {accountid, camera_index}, &window));
}

uint32_t zan_call_close_preview() { return ask(CALL_E_MSG_CALL_CLOSE_PREVIEWWND); }

uint32_t zan_call_open_local_preview_in_dialog(uint32_t callid) {
    return ask(CALL_E_MSG_CALL_OPEN_LOCAL_PREVIEW, {callid});
}

uint32_t zan_call_close_local_preview_in_dialog(uint32_t callid) {
    return ask(CALL_E_MSG_CALL_CLOSE_LOCAL_PREVIEW, {callid});
}

uint32_t zan_call_open_remote_preview_in_dialog(uint32_t callid) {
    return ask(CALL_E_MSG_CALL_OPEN_REMOTE_PREVIEW, {callid});
}

uint32_t zan_call_close_remote_preview_in_dialog(uint32_t callid) {
    return ask(CALL_E_MSG_CALL_CLOSE_REMOTE_PREVIEW, {callid});
}
