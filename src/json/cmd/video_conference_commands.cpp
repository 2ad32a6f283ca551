// Commands for the pictures of a conference.

#include "json/cmd/command_rows.h"
#include "json/cmd/window_record.h"
#include "zan_call/conferences.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

using Conference = U<"confid">;
using Attendee = S<"attendnum">;
using Window = U<"wndid">;
using WindowRecord = U<"call_s_videownd_info">;

// The request describes one window, whatever count it names.
template <auto function, Key count_key>
void place_windows(const Command& command) {
    const uint32_t conference = Conference::read(command.param());
    const call_s_videownd_info window = read_window(command.param()["call_s_videownd_info"]);
    const uint32_t count = U<count_key>::read(command.param());
    command.reply(count > 1 ? uint32_t{CALL_E_ERR_PARAM_ERROR} : function(conference, &window, count));
}

void change_window_size(const Command& command) {
    const uint32_t conference = Conference::read(command.param()), id = Window::read(command.param());
    const call_s_videownd_info window = read_window(command.param()["call_s_videownd_info"]);
    command.reply(zan_call_videoconf_change_wnd_size(conference, id, &window));
}

constexpr Member preview_members[] = {
    MEMBER("xresolution", call_s_videoconf_video_param, xresolution),
    MEMBER("yresolution", call_s_videoconf_video_param, yresolution),
    MEMBER("nbitrate", call_s_videoconf_video_param, datarate),
};

void open_preview(const Command& command) {
    const Json::Value& param = command.param();
    const uint32_t conference = Conference::read(param), id = Window::read(param);
    call_s_videoconf_video_param picture{};
    read_members(param["call_s_videoconf_video_param"], preview_members, &picture);
    U<"infocount">::read(param);
    command.reply(zan_call_videoconf_open_preview(conference, id, &picture));
}

constexpr JsonCmdEntry rows[] = {
    {257,
     "zan_call_videoconf_create_wnd",
     {place_windows<zan_call_videoconf_create_wnd, "videowndinfo">,
      names<Conference, WindowRecord, U<"videowndinfo">>}},
    {258, "zan_call_videoconf_destroy_wnd", plain<zan_call_videoconf_destroy_wnd, Conference>},
    {259, "zan_call_videoconf_open_self_video", plain<zan_call_videoconf_open_self_video, Conference>},
    {260, "zan_call_videoconf_close_self_video", plain<zan_call_videoconf_close_self_video, Conference>},
    {261, "zan_call_videoconf_notify_attend_open_video",
     plain<zan_call_videoconf_notify_attend_open_video, Conference, Attendee>},
    {262, "zan_call_videoconf_notify_attend_close_video",
     plain<zan_call_videoconf_notify_attend_close_video, Conference, Attendee>},
    {263, "zan_call_videoconf_attach_attend_video_to_wnd",
     plain<zan_call_videoconf_attach_attend_video_to_wnd, Conference, Attendee, Window, U<"ishighstream">>},
    {264, "zan_call_videoconf_detach_attend_video_from_wnd",
     plain<zan_call_videoconf_detach_attend_video_from_wnd, Conference, Attendee, Window>},
    {265, "zan_call_videoconf_change_wnd_size", {change_window_size, names<Conference, Window, WindowRecord>}},
    {266, "zan_call_videoconf_switch_attend_video_resolution",
     plain<zan_call_videoconf_switch_attend_video_resolution, Conference, Attendee, U<"ishighresolution">>},
    {267, "zan_call_videoconf_close_self_all_video", plain<zan_call_videoconf_close_self_all_video, Conference>},
    {268, "zan_call_videoconf_pause_attend_local_video",
     plain<zan_call_videoconf_pause_attend_local_video, Conference, Attendee>},
    {269, "zan_call_videoconf_resume_attend_local_video",
     plain<zan_call_videoconf_resume_attend_local_video, Conference, Attendee>},
    {270, "zan_call_videoconf_change_wnd_zorder",
     plain<zan_call_videoconf_change_wnd_zorder, Conference, U<"zorder">, Window>},
    {271, "zan_call_videoconf_voiceconf_tranfto_videoconf",
     plain<zan_call_videoconf_voiceconf_tranfto_videoconf, Conference>},
    {272,
     "zan_call_videoconf_change_wnd_pos",
     {place_windows<zan_call_videoconf_change_wnd_pos, "infocount">, names<Conference, WindowRecord, U<"infocount">>}},
    {273,
     "zan_call_videoconf_open_preview",
     {open_preview, names<Conference, Window, U<"call_s_videoconf_video_param">, U<"infocount">>}},
    {274, "zan_call_videoconf_close_preview", plain<zan_call_videoconf_close_preview, Conference>},
    {275, "zan_call_videoconf_get_video_device_status",
     plain<zan_call_videoconf_get_video_device_status, Conference, Attendee>},
};

}  // namespace

constinit const std::span<const JsonCmdEntry> video_conference_commands = rows;

}  // namespace zan
