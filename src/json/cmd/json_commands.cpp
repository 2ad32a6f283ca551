#include "json/cmd/json_commands.h"

#include <json/reader.h>

#include <charconv>
#include <string>

#include "common/log.h"
#include "json/cmd/command_rows.h"
#include "platform/crypto/crypto.h"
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

// The reader takes the point of a fraction for that of the client's locale: 12.5 is given to it as 125e-1.
std::string without_points(std::string_view text) {
    std::string plain;
    plain.reserve(text.size() + 64);  // growing would leave copies of a password
    bool in_text = false;
    for (size_t at = 0; at < text.size(); ++at) {
        if (text[at] == '"') in_text = !in_text;
        if (in_text && text[at] == '\\' && at + 1 < text.size()) plain += text[at++];
        const size_t places = in_text || text[at] != '.' ? 0 : text.find_first_not_of("0123456789", at + 1) - at - 1;
        if (places == 0 || places > text.size()) {
            plain += text[at];
            continue;
        }
        plain += text.substr(at + 1, places);
        at += places;
        int exponent = 0;
        if (at + 1 < text.size() && (text[at + 1] | 0x20) == 'e') {
            const char* const begin = text.data() + at + 2 + (text[at + 2] == '+');
            const auto [end, error] = std::from_chars(begin, text.data() + text.size(), exponent);
            at = static_cast<size_t>(end - text.data()) - 1;
        }
        plain += 'e' + std::to_string(exponent - static_cast<int>(places));
    }
    return plain;
}

bool parse(const char* given, Json::Value& request) {
    static const std::unique_ptr<Json::CharReader> reader = make_reader();
    std::string errors = "it is no object";
    try {
        std::string text = without_points(given);
        const bool is_request = reader->parse(text.data(), text.data() + text.size(), &request, &errors);
        crypto::wipe(text);  // it may hold a password
        if (is_request && request.isObject()) return true;
    } catch (const std::exception& error) {
        errors = error.what();  // nested deeper than the reader follows
    }
    std::ranges::replace(errors, '\n', ' ');
    LOG_WARNING("a request can't be read: %s", errors.c_str());
    return false;
}

std::string_view first_part(std::string_view path) { return path.substr(0, path.find('.')); }

// A misspelt name would never be noticed.
void tell_of_strangers(const JsonCmdEntry& entry, const Json::Value& param) {
    if (!param.isObject()) return;
    for (const std::string& name : param.getMemberNames()) {
        const auto is_it = [&](const Parameter& known) {
            if (*known.key) return first_part(known.key) == name;
            return std::ranges::any_of(known.members, [&](const Member& one) { return first_part(one.key) == name; });
        };
        if (std::ranges::none_of(entry.action.reads, is_it))
            LOG_WARNING("command %u, %s, has no member \"%s\"", entry.cmd, entry.name, name.c_str());
    }
}

void wipe_texts(Json::Value& value) {
    const char *begin = nullptr, *end = nullptr;
    if (value.isString() && value.getString(&begin, &end))
        explicit_bzero(const_cast<char*>(begin), static_cast<size_t>(end - begin));
    if (value.isObject() || value.isArray())
        for (Json::Value& member : value) wipe_texts(member);
}

// Passwords are among what a client writes.
struct Request {
    Json::Value value;
    ~Request() { wipe_texts(value); }
};

}  // namespace

const JsonCmdEntry* find_command(uint32_t number) {
    return number <= highest_command ? command_table[number] : nullptr;
}

void JsonCommands::handle_message(const char* text) {
    Request parsed;
    if (!parse(text, parsed.value)) return;
    const Json::Value& request = parsed.value;  // looking up in a constant value adds nothing to it

    if (request["cmd"] == "help") {
        push_to_out_queue(help());
        return;
    }
    const Json::Value& given = request["cmd"];
    const uint32_t number = given.isUInt() ? given.asUInt() & 0xFFFF : 0;
    if (number == 0 || number > highest_command || std::ranges::count(without_action, number)) {
        LOG_WARNING("a request gets no answer: there is no command %s", given.toStyledString().c_str());
        return;
    }
    const JsonCmdEntry* entry = command_table[number];
    if (!entry) return push_response(CALL_E_ERR_OPERATION_ERROR, request, "");
    tell_of_strangers(*entry, request["param"]);
    forget_last_member();
    hold_events();
    try {
        entry->action.handle({*this, request, entry->name});
    } catch (const std::exception& error) {
        push_parameter_error(error, request, entry->name);
    }
    release_events();
}

}  // namespace zan
