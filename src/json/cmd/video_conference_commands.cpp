// Commands for the pictures of a conference.

#include "json/cmd/window_record.h"
#include "zan_call/conferences.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

using Conference = U<"confid">;
using Attendee = S<"attendnum">;
using WindowId = U<"wndid">;

// A command brings one window, whatever count it names.
template <auto function>
uint32_t place_window(uint32_t conference, const call_s_videownd_info* one, uint32_t count) {
    return count > 1 ? uint32_t{CALL_E_ERR_PARAM_ERROR} : function(conference, one, count);
}

constexpr Member preview_members[] = {
    MEMBER("xresolution", call_s_videoconf_video_param, xresolution),
    MEMBER("yresolution", call_s_videoconf_video_param, yresolution),
    MEMBER("nbitrate", call_s_videoconf_video_param, datarate),
};
using Preview = R<"call_s_videoconf_video_param", call_s_videoconf_video_param, preview_members>;

uint32_t open_preview(uint32_t conference, uint32_t id, const call_s_videoconf_video_param* picture, uint32_t) {
    return zan_call_videoconf_open_preview(conference, id, picture);
}

constexpr JsonCmdEntry rows[] = {
    {257, "zan_call_videoconf_create_wnd",
     plain<place_window<zan_call_videoconf_create_wnd>, Conference, Window, U<"videowndinfo">>, not_served},
    {258, "zan_call_videoconf_destroy_wnd", plain<zan_call_videoconf_destroy_wnd, Conference>, not_served},
    {259, "zan_call_videoconf_open_self_video", plain<zan_call_videoconf_open_self_video, Conference>},
    {260, "zan_call_videoconf_close_self_video", plain<zan_call_videoconf_close_self_video, Conference>},
    {261, "zan_call_videoconf_notify_attend_open_video",
     plain<zan_call_videoconf_notify_attend_open_video, Conference, Attendee>, not_served},
    {262, "zan_call_videoconf_notify_attend_close_video",
     plain<zan_call_videoconf_notify_attend_close_video, Conference, Attendee>, not_served},
    {263, "zan_call_videoconf_attach_attend_video_to_wnd",
     plain<zan_call_videoconf_attach_attend_video_to_wnd, Conference, Attendee, WindowId, U<"ishighstream">>,
     not_served},
    {264, "zan_call_videoconf_detach_attend_video_from_wnd",
     plain<zan_call_videoconf_detach_attend_video_from_wnd, Conference, Attendee, WindowId>, not_served},
    {265, "zan_call_videoconf_change_wnd_size", plain<zan_call_videoconf_change_wnd_size, Conference, WindowId, Window>,
     not_served},
    {266, "zan_call_videoconf_switch_attend_video_resolution",
     plain<zan_call_videoconf_switch_attend_video_resolution, Conference, Attendee, U<"ishighresolution">>, not_served},
    {267, "zan_call_videoconf_close_self_all_video", plain<zan_call_videoconf_close_self_all_video, Conference>},
    {268, "zan_call_videoconf_pause_attend_local_video",
     plain<zan_call_videoconf_pause_attend_local_video, Conference, Attendee>, not_served},
    {269, "zan_call_videoconf_resume_attend_local_video",
     plain<zan_call_videoconf_resume_attend_local_video, Conference, Attendee>, not_served},
    {270, "zan_call_videoconf_change_wnd_zorder",
     plain<zan_call_videoconf_change_wnd_zorder, Conference, U<"zorder">, WindowId>, not_served},
    {271, "zan_call_videoconf_voiceconf_tranfto_videoconf",
     plain<zan_call_videoconf_voiceconf_tranfto_videoconf, Conference>},
    {272, "zan_call_videoconf_change_wnd_pos",
     plain<place_window<zan_call_videoconf_change_wnd_pos>, Conference, Window, U<"infocount">>, not_served},
    {273, "zan_call_videoconf_open_preview", plain<open_preview, Conference, WindowId, Preview, U<"infocount">>,
     not_served},
    {274, "zan_call_videoconf_close_preview", plain<zan_call_videoconf_close_preview, Conference>, not_served},
    {275, "zan_call_videoconf_get_video_device_status",
     plain<zan_call_videoconf_get_video_device_status, Conference, Attendee>, not_served},
};

}  // namespace

constinit const std::span<const JsonCmdEntry> video_conference_commands = rows;

}  // namespace zan
