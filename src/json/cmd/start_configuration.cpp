// Command 1 starts the call service when it comes for the first time, and sets what its sections say every time.

#include <cstdlib>
#include <stdexcept>

#include "json/cmd/command_rows.h"
#include "json/cmd/config_sections.h"
#include "json/cmd/json_commands.h"
#include "json/video/video_frame_sink.h"
#include "zan_call/notifications.h"

namespace zan {

namespace {

std::string default_log_directory() {
    if (const char* state = std::getenv("XDG_STATE_HOME"); state && *state) return std::string(state) + "/zanlog";
    const char* home = std::getenv("HOME");
    return std::string(home ? home : "/tmp") + "/.local/state/zanlog";
}

// What the service asks for the room that a shared picture needs.
extern "C" uint32_t video_frame_size(const void* buffer, const uint32_t* width, const uint32_t* height) {
    if (!buffer || !width || !height || *width == 0 || *height == 0) return 0;
    return *width * *height * 3;
}

Result start_call_service(const Command& command) {
    const Json::Value& path = command.param()["log_path"];
    const std::string directory = path.isString() ? path.asString() : default_log_directory();
    zan_call_log_start(3, 10000, 2, directory.c_str());

    // The media engine takes the receivers of pictures over while the service starts.
    CALL_S_CALL_EVENT_PROC receivers{};
    receivers.local_video_frame = OnLocalVideoFrame;
    receivers.remote_video_frame = OnRemoteVideoFrame;
    receivers.data_video_frame = OnDataVideoFrame;
    zan_call_register_call_event_proc(&receivers);
    zan_call_init();
    zan_call_register_process_notifiy(DispatchCallEvent);
    set_notify_instance(static_cast<JsonCommands&>(command.service).shared_from_this());

    const auto capture = &video_frame_size;
    return zan_call_set_cfg(CALL_D_CFG_DATA_CAPTURE_FUNC, &capture);
}

constexpr StartValue own_start_values[] = {
    {CALL_D_CFG_ENV_PRODUCT_TYPE, 1},
    {CALL_D_CFG_SIP_SESSIONTIMER_ENABLE, 1},
    {CALL_D_CFG_SIP_SESSIONTIME, 120},
    {CALL_D_CFG_CALL_IPCALL_ENABLE, 1},
};

Result apply_sections(const Json::Value& param) {
    for (const auto& [key, rows] : sections()) {
        const Json::Value& section = param[key];
        const Result result = section.isObject() ? apply_section(rows, section) : pass_over(key, section);
        if (result) return result;
    }
    return 0;
}

bool started = false;

void set_configuration(const Command& command) {
    if (!command.param().isObject() && !command.param().isNull()) throw std::invalid_argument("param is no object");
    if (!started) {
        if (const uint32_t result = start_call_service(command); result != 0) return command.reply(result);
        started = true;
        for (const auto& [id, value] : own_start_values) zan_call_set_cfg(id, &value);
    }
    command.reply(apply_sections(command.param()));
}

// What ends with the service is told before the answer, after which clients leave.
void stop(const Command& command) {
    command.service.release_events();
    started = false;
    command.reply(zan_call_uninit());
}

void get_configuration(const Command& command) {
    U<"cfgid">::read(command.param());
    U<"size">::read(command.param());
    uint32_t product = 1;
    const uint32_t result = zan_call_get_cfg(CALL_D_CFG_ENV_PRODUCT_TYPE, &product, sizeof product);
    Json::Value param;
    param["product_type"] = static_cast<int32_t>(product);
    command.reply_data(result, std::move(param));
}

void describe_error(const Command& command) {
    Json::Value param;
    // Answers show a result as a signed number.
    const Json::Value& code = member_of(command.param(), "error_num");
    param["error_desc"] =
        zan_call_get_err_description(code.isInt() ? static_cast<uint32_t>(code.asInt()) : code.asUInt());
    command.reply_data(0, std::move(param));
}

constexpr Parameter section_names[] = {{"log_path", As::text},
                                       {"network"},
                                       {"sip"},
                                       {"media"},
                                       {"audio"},
                                       {"H323"},
                                       {"account"},
                                       {"call"},
                                       {"conf"},
                                       {"service"},
                                       {"login"}};

constexpr JsonCmdEntry rows[] = {
    {1, "zan_call_set_cfg", {set_configuration, section_names}},
    {53,
     "zan_call_get_cfg",
     {get_configuration, names<U<"cfgid">, U<"size">>, answers<Out<"product_type", uint32_t, int32_t>>}},
    {79, "zan_call_get_err_description", {describe_error, names<U<"error_num">>, answers<OutText<"error_desc">>}},
    {329, "zan_call_uninit", stop},
};

}  // namespace

std::vector<Section> sections() {
    return {
        {"network", network_settings}, {"sip", sip_settings},   {"media", media_settings},
        {"audio", audio_settings},     {"H323", h323_settings}, {"account", account_settings},
        {"call", call_settings},       {"conf", conf_settings}, {"service", service_settings},
        {"login", login_settings},
    };
}

constinit const std::span<const StartValue> json_start_values = own_start_values;
constinit const std::span<const JsonCmdEntry> configuration_commands = rows;

}  // namespace zan
