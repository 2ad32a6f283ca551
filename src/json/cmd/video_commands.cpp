// Commands that add, show and steer pictures; the microphone, loudspeaker and files of a call beside them.

#include "json/cmd/window_record.h"
#include "zan_call/errors.h"
#include "zan_call/media.h"
#include "zan_call/video.h"

namespace zan {

namespace {

// ---- Pictures of a call

constexpr Member control[] = {
    FLAG_MEMBER("is_sync", CALL_S_VIDEO_CONTROL, is_sync),
    MEMBER("call_id", CALL_S_VIDEO_CONTROL, callid),
    MEMBER("module", CALL_S_VIDEO_CONTROL, module),
    MEMBER("operation", CALL_S_VIDEO_CONTROL, operation),
};

constexpr Member orientation[] = {
    MEMBER("choice", call_s_video_orient, choice),
    MEMBER("landscape", call_s_video_orient, landscape),
    MEMBER("portrait", call_s_video_orient, portrait),
    MEMBER("seascape", call_s_video_orient, seascape),
};

constexpr Member render[] = {
    MEMBER("render_type", call_s_video_render_info, rendertype),
    MEMBER("display_type", call_s_video_render_info, displaytype),
    MEMBER("mirror_type", call_s_video_render_info, mirrortype),
};

constexpr Member render_of_mobile[] = {
    MEMBER("rendertype", call_s_video_render_info, rendertype),
    MEMBER("displaytype", call_s_video_render_info, displaytype),
    MEMBER("mirrortype", call_s_video_render_info, mirrortype),
};

constexpr Member dialog_info[] = {
    MEMBER("body", CALL_S_DIALOG_INFO, body),
    MEMBER("media_type", CALL_S_DIALOG_INFO, media_type),
    MEMBER("sub_media_type", CALL_S_DIALOG_INFO, sub_media_type),
};

uint32_t answer_video_request(uint32_t, uint32_t accepts, uint32_t call) {
    return zan_call_reply_add_video(call, accepts);
}

// ---- Windows

constexpr auto window_in_list = window_members("video_wnd_type", As::int32);

// A command brings one window, whatever count it names.
uint32_t create_window(uint32_t count, const call_s_videownd_info* one) {
    return count > 1 ? uint32_t{CALL_E_ERR_PARAM_ERROR} : zan_call_create_video_window(count, one);
}
uint32_t update_window(uint32_t count, const call_s_videownd_info* one, uint32_t call) {
    return count > 1 ? uint32_t{CALL_E_ERR_PARAM_ERROR} : zan_call_update_video_window(count, one, call);
}

uint32_t move_window(uint32_t type, uint32_t x, uint32_t y, uint32_t width, uint32_t height, uint32_t z, uint32_t) {
    const uint32_t place[] = {x, y, width, height, z};
    return zan_call_change_video_window_pos(type, place);
}

void set_windows(const Command& command) {
    const uint32_t count = U<"count">::read(command.param()), call = U<"callid">::read(command.param());
    const Json::Value& given = command.param()["win"];
    std::vector<call_s_videownd_info> windows;
    // One that is missing ends the command before there is room for the next.
    for (Json::ArrayIndex i = 0; i < count; ++i)
        read_members(given[i], window_in_list, &windows.emplace_back(call_s_videownd_info{}));
    command.reply(windows.empty() ? uint32_t{CALL_E_ERR_PARAM_ERROR}
                                  : zan_call_set_video_window(count, windows.data(), call));
}

// ---- Files

uint32_t record(uint32_t with_video, const char* file, uint32_t call) {
    return zan_call_media_startrecord(call, file, with_video);
}

uint32_t play(uint32_t loops, const char* file, uint32_t* handle) {
    *handle = 0xFFFFFFFF;
    return zan_call_media_startplay(loops, file, handle);
}

uint32_t play_in_mode(uint32_t mode, uint32_t media_type, uint32_t loops, uint32_t tc_file, const char* file,
                      uint32_t* handle) {
    const CALL_S_PLAY_PARAM wanted{mode, media_type, loops, file, tc_file, 0};
    return zan_call_media_startplay_ex(&wanted, handle);
}

using PlayHandle = Out<"play_handle", uint32_t, int32_t>;
using Control = Gathered<CALL_S_VIDEO_CONTROL, control>;
using Orientation = Gathered<call_s_video_orient, orientation>;

constexpr JsonCmdEntry rows[] = {
    {26, "zan_call_reply_add_video", plain<answer_video_request, U<"video_wnd_type">, B<"is_accept">, U<"call_id">>},
    {27, "zan_call_add_video", plain<zan_call_add_video, U<"call_id">>},
    {28, "zan_call_del_video", plain<zan_call_del_video, U<"call_id">>},
    {29, "zan_call_open_preview", swapped<zan_call_open_preview, U<"index">, U<"handle">>},
    {30, "zan_call_close_preview", plain<zan_call_close_preview>},
    {31, "zan_call_media_set_audio_outdev", plain<zan_call_media_set_audio_outdev, U<"route_dev">>},
    {32, "zan_call_media_set_audio_indev", plain<zan_call_media_set_audio_indev, U<"route_dev">>},
    {33, "zan_call_media_mute_speak", swapped<zan_call_media_mute_speak, B<"is_on">, U<"call_id">>},
    {34, "zan_call_media_mute_video", swapped<zan_call_media_mute_video, B<"is_on">, U<"call_id">>},
    {35, "zan_call_media_startrecord", plain<record, B<"is_video">, S<"file_name">, U<"call_id">>},
    {36, "zan_call_media_stoprecord", plain<zan_call_media_stoprecord, U<"call_id">>},
    {37, "zan_call_media_startplay", rereading<play, U<"loops">, S<"play_file">, PlayHandle>},
    {38, "zan_call_media_startplay_ex",
     rereading<play_in_mode, U<"play_mode">, U<"media_type">, U<"loops">, U<"tc_file_value">, S<"play_file">,
               PlayHandle>},
    {80, "zan_call_get_data_maxframesize",
     telling<zan_call_get_data_maxframesize, U<"call_id">, Out<"max_frame_size">>},
    {83, "zan_call_video_control", plain<zan_call_video_control, Control>},
    {84, "zan_call_data_control", plain<zan_call_data_control, Control>},
    {86, "zan_call_start_data", plain<zan_call_start_data, U<"call_id">>},
    {87, "zan_call_stop_data", plain<zan_call_stop_data, U<"call_id">>},
    {88, "zan_call_set_video_orient", plain<zan_call_set_video_orient, U<"call_id">, U<"index">, Orientation>},
    {89, "zan_call_set_video_render",
     plain<zan_call_set_video_render, U<"call_id">, Gathered<call_s_video_render_info, render>>},
    {90, "zan_call_set_capture_rotation",
     plain<zan_call_set_capture_rotation, U<"call_id">, U<"capture_index">, U<"capture_rotation">>},
    {91, "zan_call_set_display_rotation",
     plain<zan_call_set_display_rotation, U<"call_id">, U<"render_type">, U<"rotation">>},
    {92, "zan_call_set_video_capture_file", plain<zan_call_set_video_capture_file, U<"call_id">, S<"file_name">>},
    {93, "zan_call_set_vpuorder_enable", plain<zan_call_set_vpuorder_enable, B<"is_enable">>},
    {94, "zan_call_send_diaglog_info",
     plain<zan_call_send_diaglog_info, U<"call_id">, Gathered<CALL_S_DIALOG_INFO, dialog_info>>},
    {205, "zan_call_create_video_window", plain<create_window, U<"count">, Window>},
    {206, "zan_call_update_video_window", plain<update_window, U<"count">, Window, U<"callid">>},
    {207, "zan_call_destroy_video_window", plain<zan_call_destroy_video_window, U<"wndtype">>},
    {208, "zan_call_change_video_window", plain<zan_call_change_video_window, U<"ctrl_type">, Window>},
    {209, "zan_call_open_local_preview_in_dialog", plain<zan_call_open_local_preview_in_dialog, U<"callid">>},
    {210, "zan_call_close_local_preview_in_dialog", plain<zan_call_close_local_preview_in_dialog, U<"callid">>},
    {211, "zan_call_open_remote_preview_in_dialog", plain<zan_call_open_remote_preview_in_dialog, U<"callid">>},
    {212, "zan_call_close_remote_preview_in_dialog", plain<zan_call_close_remote_preview_in_dialog, U<"callid">>},
    {213, "zan_call_open_audio_preview", plain<zan_call_open_audio_preview>},
    {214, "zan_call_close_audio_preview", plain<zan_call_close_audio_preview>},
    {253, "zan_call_change_video_window_pos",
     plain<move_window, U<"wndtype">, U<"CALL_E_COORDINATE_X">, U<"CALL_E_COORDINATE_Y">, U<"CALL_E_COORDINATE_W">,
           U<"CALL_E_COORDINATE_H">, U<"CALL_E_COORDINATE_Z">, U<"CALL_E_COORDINATE_BUTT">>},
    {254, "zan_call_change_video_window_type",
     plain<zan_call_change_video_window_type, U<"wndtype">, U<"displaytype">>},
    {306, "zan_call_set_mboile_video_orient",
     plain<zan_call_set_mboile_video_orient, U<"callid">, U<"index">,
           R<"call_s_video_orient", call_s_video_orient, orientation>>},
    {307, "zan_call_set_mboile_video_render",
     plain<zan_call_set_mboile_video_render, U<"callid">,
           R<"call_s_video_render_info", call_s_video_render_info, render_of_mobile>>},
    {330, "zan_call_set_video_window", {set_windows, names<U<"count">, U<"callid">, List<"win", window_in_list>>}},
};

}  // namespace

constinit const std::span<const JsonCmdEntry> video_commands = rows;

}  // namespace zan
