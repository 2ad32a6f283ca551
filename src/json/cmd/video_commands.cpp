// Commands that add, show and steer pictures; the microphone, loudspeaker and files of a call beside them.

#include "json/cmd/command_rows.h"
#include "zan_call/errors.h"
#include "zan_call/media.h"
#include "zan_call/video.h"

namespace zan {

namespace {

template <const auto& record_keys, const auto& number_names>
constexpr auto both = [] {
    std::array<const char*, record_keys.size() + number_names.size()> all{};
    std::ranges::copy(number_names, std::ranges::copy(record_keys, all.begin()).out);
    return all;
}();

template <auto function, const auto& members, Key inside, typename... Numbers>
void call_with_record(const Command& command) {
    constexpr auto record_of = []<typename... P>(uint32_t (*)(P...)) {
        return std::remove_cv_t<std::remove_pointer_t<std::tuple_element_t<sizeof...(P) - 1, std::tuple<P...>>>>{};
    };
    decltype(record_of(function)) record{};
    const bool is_flat = std::string_view(inside.text).empty();
    read_members(is_flat ? command.param() : command.param()[inside.text], members, &record);
    const std::tuple numbers{Numbers::read(command.param())...};
    command.reply(std::apply([&](auto... number) { return function(number..., &record); }, numbers));
}

// Calls the function with the numbers and, as its last argument, a record: of members of "param", or of an object
// there.
template <auto function, const auto& members, Key inside, typename... Numbers>
constexpr Action with_record{call_with_record<function, members, inside, Numbers...>,
                             both<keys<members>, names<Numbers...>>};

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

void get_largest_data_frame(const Command& command) {
    uint32_t size = 0;
    const uint32_t result = zan_call_get_data_maxframesize(U<"call_id">::read(command.param()), &size);
    Json::Value param;
    param["max_frame_size"] = size;
    command.reply_data(result, param);
}

// ---- Windows

constexpr auto window_members(const char* type, As index) {
    using Window = call_s_videownd_info;
    Member index_member = MEMBER("index", Window, index);
    index_member.as = index;
    return std::array{
        MEMBER(type, Window, videowndtype),         MEMBER("coordinate", Window, coordinate),
        MEMBER("render", Window, render),           index_member,
        MEMBER("sessionid", Window, sessionid),     MEMBER("refcount", Window, refcount),
        MEMBER("displaytype", Window, displaytype), MEMBER("startimage", Window, startimage),
    };
}
constexpr auto window = window_members("videowndtype", As::uint32);
constexpr auto window_in_list = window_members("video_wnd_type", As::int32);

// A command brings one window, whatever count it names.
uint32_t create_window(uint32_t count, const call_s_videownd_info* one) {
    return count > 1 ? uint32_t{CALL_E_ERR_PARAM_ERROR} : zan_call_create_video_window(count, one);
}
uint32_t update_window(uint32_t count, uint32_t call, const call_s_videownd_info* one) {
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

void reply_handle(const Command& command, uint32_t result, uint32_t handle) {
    Json::Value param;
    param["play_handle"] = static_cast<int32_t>(handle);
    command.service.push_data(result, command.request, command.name, param, JsonService::Numbered::yes);
}

void play(const Command& command) {
    const char* file = S<"play_file">::read(command.param());
    uint32_t handle = 0xFFFFFFFF;
    const uint32_t result = zan_call_media_startplay(U<"loops">::read(command.param()), file, &handle);
    reply_handle(command, result, handle);
}

void play_in_mode(const Command& command) {
    const Json::Value& param = command.param();
    const CALL_S_PLAY_PARAM wanted{U<"play_mode">::read(param),     U<"media_type">::read(param),
                                   U<"loops">::read(param),         S<"play_file">::read(param),
                                   U<"tc_file_value">::read(param), 0};
    uint32_t handle = 0;
    const uint32_t result = zan_call_media_startplay_ex(&wanted, &handle);
    reply_handle(command, result, handle);
}

constexpr auto& members_of_play_in_mode =
    names<U<"play_mode">, U<"media_type">, U<"loops">, S<"play_file">, U<"tc_file_value">>;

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
    {37, "zan_call_media_startplay", {play, names<S<"play_file">, U<"loops">>}},
    {38, "zan_call_media_startplay_ex", {play_in_mode, members_of_play_in_mode}},
    {80, "zan_call_get_data_maxframesize", {get_largest_data_frame, names<U<"call_id">>}},
    {83, "zan_call_video_control", with_record<zan_call_video_control, control, "">},
    {84, "zan_call_data_control", with_record<zan_call_data_control, control, "">},
    {86, "zan_call_start_data", plain<zan_call_start_data, U<"call_id">>},
    {87, "zan_call_stop_data", plain<zan_call_stop_data, U<"call_id">>},
    {88, "zan_call_set_video_orient",
     with_record<zan_call_set_video_orient, orientation, "", U<"call_id">, U<"index">>},
    {89, "zan_call_set_video_render", with_record<zan_call_set_video_render, render, "", U<"call_id">>},
    {90, "zan_call_set_capture_rotation",
     plain<zan_call_set_capture_rotation, U<"call_id">, U<"capture_index">, U<"capture_rotation">>},
    {91, "zan_call_set_display_rotation",
     plain<zan_call_set_display_rotation, U<"call_id">, U<"render_type">, U<"rotation">>},
    {92, "zan_call_set_video_capture_file", plain<zan_call_set_video_capture_file, U<"call_id">, S<"file_name">>},
    {93, "zan_call_set_vpuorder_enable", plain<zan_call_set_vpuorder_enable, B<"is_enable">>},
    {94, "zan_call_send_diaglog_info", with_record<zan_call_send_diaglog_info, dialog_info, "", U<"call_id">>},
    {205, "zan_call_create_video_window", with_record<create_window, window, "call_s_videownd_info", U<"count">>},
    {206, "zan_call_update_video_window",
     with_record<update_window, window, "call_s_videownd_info", U<"count">, U<"callid">>},
    {207, "zan_call_destroy_video_window", plain<zan_call_destroy_video_window, U<"wndtype">>},
    {208, "zan_call_change_video_window",
     with_record<zan_call_change_video_window, window, "call_s_videownd_info", U<"ctrl_type">>},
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
     with_record<zan_call_set_mboile_video_orient, orientation, "call_s_video_orient", U<"callid">, U<"index">>},
    {307, "zan_call_set_mboile_video_render",
     with_record<zan_call_set_mboile_video_render, render_of_mobile, "call_s_video_render_info", U<"callid">>},
    {330, "zan_call_set_video_window", {set_windows, names<U<"count">, U<"callid">, S<"win">>}},
};

}  // namespace

constinit const std::span<const JsonCmdEntry> video_commands = rows;

}  // namespace zan
