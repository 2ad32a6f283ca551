// Conferences with a window for each attendee.

#include "api/request_frame.h"
#include "common/log.h"
#include "zan_call/conferences.h"

using namespace zan;

uint32_t zan_call_videoconf_create_wnd(uint32_t confid, const call_s_videownd_info* windows, uint32_t count) {
    return post(CALL_E_MSG_CREATE_VIDEOCONF_WND, {confid, count}, rows(count ? windows : nullptr, count));
}

uint32_t zan_call_videoconf_destroy_wnd(uint32_t confid) { return ask(CALL_E_MSG_DESTROY_VIDEOCONF_WND, {confid}); }

uint32_t zan_call_videoconf_change_wnd_pos(uint32_t confid, const call_s_videownd_info* windows, uint32_t count) {
    return ask(CALL_E_MSG_VIDEOCONF_SET_VIDEO_WND_POS, {confid, count}, rows(windows, count));
}

uint32_t zan_call_videoconf_change_wnd_size(uint32_t confid, uint32_t wndid, const call_s_videownd_info* window) {
    return ask(CALL_E_MSG_VIDEOCONF_CHANGE_WND_SIZE, {confid, wndid}, window);
}

uint32_t zan_call_videoconf_change_wnd_zorder(uint32_t confid, uint32_t wndid, uint32_t zorder) {
    return ask(CALL_E_MSG_VIDEOCONF_CHANGE_WND_Z_ORDER, {confid, wndid, zorder});
}

uint32_t zan_call_videoconf_open_self_video(uint32_t confid) {
    return ask(CALL_E_MSG_VIDEOCONF_OPEN_SELF_VIDEO, {confid});
}

uint32_t zan_call_videoconf_close_self_video(uint32_t confid) {
    return ask(CALL_E_MSG_VIDEOCONF_CLOSE_SELF_VIDEO, {confid});
}

uint32_t zan_call_videoconf_close_self_all_video(uint32_t confid) {
    return ask(CALL_E_MSG_VIDEOCONF_CLOSE_ALL_SELF_VIDEO, {confid});
}

uint32_t zan_call_videoconf_open_preview(uint32_t confid, uint32_t wndid, const call_s_videoconf_video_param* param) {
    return ask(CALL_E_MSG_VIDEOCONF_OPEN_LOCAL_PREVIDEO, {confid, wndid}, param);
}

uint32_t zan_call_videoconf_close_preview(uint32_t confid) {
    return ask(CALL_E_MSG_VIDEOCONF_CLOSE_SELF_VIDEO, {confid});
}

uint32_t zan_call_videoconf_attach_attend_video_to_wnd(uint32_t confid, const char* attendee_number, uint32_t wndid,
                                                       uint32_t is_high_stream) {
    return ask(CALL_E_MSG_VIDEOCONF_ATTACH_ATTEND_VIDEO_TO_WND, {confid, wndid, is_high_stream},
               given_text(attendee_number));
}

uint32_t zan_call_videoconf_detach_attend_video_from_wnd(uint32_t confid, const char* attendee_number, uint32_t wndid) {
    return ask(CALL_E_MSG_VIDEOCONF_DETACH_ATTEND_VIDEO_FROM_WND, {confid, wndid}, given_text(attendee_number));
}

uint32_t zan_call_videoconf_switch_attend_video_resolution(uint32_t confid, const char* attendee_number,
                                                           uint32_t is_high) {
    return ask(CALL_E_MSG_VIDEOCONF_SWITCH_ATTEND_VIDEO_RESOLUTION, {confid, is_high}, given_text(attendee_number));
}

uint32_t zan_call_videoconf_pause_attend_local_video(uint32_t confid, const char* attendee_number) {
    return ask(CALL_E_MSG_VIDEOCONF_PAUSE_ATTEND_LOCAL_VIDEO, {confid}, given_text(attendee_number));
}

uint32_t zan_call_videoconf_resume_attend_local_video(uint32_t confid, const char* attendee_number) {
    return ask(CALL_E_MSG_VIDEOCONF_RESUME_ATTEND_LOCAL_VIDEO, {confid}, given_text(attendee_number));
}

uint32_t zan_call_videoconf_notify_attend_open_video(uint32_t confid, const char* attendee_number) {
    return ask(CALL_E_MSG_VIDEOCONF_NOTIFY_ATTEND_OPEN_VIDEO, {confid}, given_text(attendee_number));
}

uint32_t zan_call_videoconf_notify_attend_close_video(uint32_t confid, const char* attendee_number) {
    return ask(CALL_E_MSG_VIDEOCONF_NOTIFY_ATTEND_CLOSE_VIDEO, {confid}, given_text(attendee_number));
}

uint32_t zan_call_videoconf_get_video_device_status(uint32_t confid, const char* attendee_number) {
    return ask(CALL_E_MSG_VIDEOCONF_GET_VIDEO_DEVICE_STATUS, {confid}, attendee_number);
}

uint32_t zan_call_videoconf_voiceconf_tranfto_videoconf(uint32_t confid) {
    return ask(CALL_E_MSG_VOICECONF_TRANSTO_VIDEOCONF, {confid});
}
