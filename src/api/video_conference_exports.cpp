// Pictures of a conference. A server sends one for all its members: what concerns a single one's is refused.

#include "conferences/conferences.h"
#include "service/client_work.h"
#include "zan_call/conferences.h"
#include "zan_call/errors.h"

using namespace zan;

namespace {

// The default argument is evaluated where this is called, so not_built gets the name of the
// exported function and not of this helper. A bad argument is refused first and never reaches
// not_built.
uint32_t not_built_for(const void* argument, const char* function = __builtin_FUNCTION()) {
    return argument ? not_built(function) : uint32_t{CALL_E_ERR_PARAM_ERROR};
}

// The name has to be handed on explicitly, or the default of not_built_for would name this helper.
// An empty number is turned into null and so refused like a missing one.
uint32_t not_built_for_attendee(const char* number, const char* function = __builtin_FUNCTION()) {
    return not_built_for(number && *number ? number : nullptr, function);
}

}  // namespace

uint32_t zan_call_videoconf_create_wnd(uint32_t, const call_s_videownd_info* windows, uint32_t count) {
    // A count of 0 is treated like missing windows: both give the parameter error.
    return not_built_for(count ? windows : nullptr);
}

uint32_t zan_call_videoconf_destroy_wnd(uint32_t) { return not_built(); }

// The count isn't looked at here, unlike when windows are created: 0 with a pointer still gets the
// answer of not_built.
uint32_t zan_call_videoconf_change_wnd_pos(uint32_t, const call_s_videownd_info* windows, uint32_t) {
    return not_built_for(windows);
}

uint32_t zan_call_videoconf_change_wnd_size(uint32_t, uint32_t, const call_s_videownd_info* window) {
    return not_built_for(window);
}

uint32_t zan_call_videoconf_change_wnd_zorder(uint32_t, uint32_t, uint32_t) { return not_built(); }

// The flag says whether to cover the camera, so opening the own video passes false and closing it
// true.
uint32_t zan_call_videoconf_open_self_video(uint32_t confid) { return run<conferences::cover_camera>(confid, false); }
uint32_t zan_call_videoconf_close_self_video(uint32_t confid) { return run<conferences::cover_camera>(confid, true); }
// Does exactly what closing the own video does, so a change to one probably belongs in both.
uint32_t zan_call_videoconf_close_self_all_video(uint32_t confid) {
    return run<conferences::cover_camera>(confid, true);
}

uint32_t zan_call_videoconf_open_preview(uint32_t, uint32_t, const call_s_videoconf_video_param* param) {
    return not_built_for(param);
}
uint32_t zan_call_videoconf_close_preview(uint32_t) { return not_built(); }

uint32_t zan_call_videoconf_attach_attend_video_to_wnd(uint32_t, const char* attendee_number, uint32_t, uint32_t) {
    return not_built_for_attendee(attendee_number);
}
uint32_t zan_call_videoconf_detach_attend_video_from_wnd(uint32_t, const char* attendee_number, uint32_t) {
    return not_built_for_attendee(attendee_number);
}
uint32_t zan_call_videoconf_switch_attend_video_resolution(uint32_t, const char* attendee_number, uint32_t) {
    return not_built_for_attendee(attendee_number);
}
uint32_t zan_call_videoconf_pause_attend_local_video(uint32_t, const char* attendee_number) {
    return not_built_for_attendee(attendee_number);
}
uint32_t zan_call_videoconf_resume_attend_local_video(uint32_t, const char* attendee_number) {
    return not_built_for_attendee(attendee_number);
}
uint32_t zan_call_videoconf_notify_attend_open_video(uint32_t, const char* attendee_number) {
    return not_built_for_attendee(attendee_number);
}
uint32_t zan_call_videoconf_notify_attend_close_video(uint32_t, const char* attendee_number) {
    return not_built_for_attendee(attendee_number);
}
// Only a null number is refused here. An empty one passes the check and gets the answer of
// not_built, while the other functions for an attendee refuse it.
uint32_t zan_call_videoconf_get_video_device_status(uint32_t, const char* attendee_number) {
    return not_built_for(attendee_number);
}

uint32_t zan_call_videoconf_voiceconf_tranfto_videoconf(uint32_t confid) {
    return run<conferences::add_pictures>(confid);
}
