#include "json/cmd/json_commands.h"

#include <json/reader.h>

#include <cstring>

#include "json/cmd/command_rows.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// Clients may send them; nothing happens and nobody answers.
constexpr uint32_t without_action[] = {23, 24, 25, 102, 103, 113, 114, 121, 122, 291, 300, 303, 305};

const auto command_table = [] {
    std::array<const JsonCmdEntry*, highest_command + 1> table{};
    for (const auto& rows :
         {configuration_commands, call_commands, call_info_commands, statistics_commands, account_commands,
          account_service_commands, login_commands, feature_commands, device_commands, contact_commands,
          linkage_commands, client_commands, video_commands, conference_commands, video_conference_commands})
        for (const JsonCmdEntry& row : rows) table[row.cmd] = &row;
    return table;
}();

void add_names(std::string& line, const Parameter& parameter) {
    if (*parameter.key)
        line += std::string(" ") + parameter.key;
    else
        for (const Member& member : parameter.members) line += std::string(" ") + member.key;
}

// The answer to "help" has one line a command: its number, its name, and the members of "param".
Json::Value help() {
    Json::Value answer;
    answer["description"] = "help";
    answer["result"] = 0;
    Json::Value& lines = answer["param"]["commands"];
    for (const JsonCmdEntry* entry : command_table) {
        if (!entry) continue;
        std::string line = std::to_string(entry->cmd) + ' ' + entry->name;
        for (const Parameter& member : entry->action.reads) add_names(line, member);
        lines.append(line);
    }
    return answer;
}

std::unique_ptr<Json::CharReader> make_reader() {
    Json::CharReaderBuilder builder;
    builder["collectComments"] = false;
    builder["allowComments"] = false;
    builder["allowTrailingCommas"] = false;
    builder["strictRoot"] = true;
    return std::unique_ptr<Json::CharReader>(builder.newCharReader());
}

bool parse(const char* text, Json::Value& request) {
    static const std::unique_ptr<Json::CharReader> reader = make_reader();
    try {
        std::string errors;
        return reader->parse(text, text + std::strlen(text), &request, &errors) && request.isObject();
    } catch (const std::exception&) {
        return false;  // nested deeper than the reader follows
    }
}

}  // namespace

const JsonCmdEntry* find_command(uint32_t number) {
    return number <= highest_command ? command_table[number] : nullptr;
}

void JsonCommands::handle_message(const char* text) {
    Json::Value parsed;
    if (!parse(text, parsed)) return;
    const Json::Value& request = parsed;  // looking up in a constant value adds nothing to it

    if (request["cmd"] == "help") {
        push_to_out_queue(help());
        return;
    }
    uint32_t number = 0;
    try {
        number = request["cmd"].asUInt() & 0xFFFF;
    } catch (const std::exception&) {
        return;
    }
    if (number == 0 || number > highest_command || std::ranges::count(without_action, number)) return;
    const JsonCmdEntry* entry = command_table[number];
    if (!entry) return push_response(CALL_E_ERR_OPERATION_ERROR, request, "");
    try {
        entry->action.handle({*this, request, entry->name});
    } catch (const std::exception& error) {
        push_parameter_error(error, request, entry->name);
    }
}

}  // namespace zan
