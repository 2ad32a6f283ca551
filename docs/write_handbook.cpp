// Writes the handbook's lists from the tables of the service: commands.md, events.md and settings.md, into the folder
// that is given.

#include <algorithm>
#include <bit>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <map>
#include <optional>
#include <set>

#include "common/codecs.h"
#include "config/config_readers.h"
#include "config/store.h"
#include "event_remarks.h"
#include "json/cmd/command_rows.h"
#include "json/cmd/config_sections.h"
#include "json/cmd/json_commands.h"
#include "messages/message_names.h"
#include "remarks.h"
#include "zan_call/event_ids.h"

namespace zan {
namespace {

const char* type_of(As as) {
    switch (as) {
        case As::text:
        case As::decimals:
        case As::address:
            return "text";
        case As::real:
            return "real";
        case As::flag:
            return "true or false";
        case As::int32:
        case As::int8:
            return "signed number";
        case As::listed_uint32:
        case As::listed_uint16:
        case As::listed_int16:
            return "text: numbers, separated by commas";
        case As::words:
            return "list of numbers";
        default:
            return "number";
    }
}

std::string described(const Member& member) {
    std::string text = std::string("`") + member.key + "` " + type_of(member.as);
    if (member.as == As::text) text += ", up to " + std::to_string(member.size - 1);
    return text;
}

void list(std::ostream& out, std::span<const Member> members, const char* indent) {
    // Some keys set two fields.
    std::set<std::string_view> shown;
    for (const Member& member : members)
        if (shown.insert(member.key).second) out << indent << "- " << described(member) << '\n';
}

void list(std::ostream& out, const Parameter& parameter, const char* indent = "") {
    if (!*parameter.key) return list(out, parameter.members, indent);
    out << indent << "- `" << parameter.key << "` ";
    if (parameter.members.empty()) {
        out << (parameter.is_list ? "list of numbers" : type_of(parameter.as)) << '\n';
    } else {
        out << (parameter.is_list ? "list of objects:\n" : "object:\n");
        list(out, parameter.members, (std::string(indent) + "  ").c_str());
    }
}

void write_commands(std::ostream& out) {
    out << "# Commands\n\n"
           "A command is a text such as `{\"cmd\": 18, \"param\": {\"call_id\": 5}}`. The answer has the command's "
           "number "
           "as `rsp`, its name as `description`, and `result`: 0, or an error that command 79 explains. A missing "
           "number "
           "is 0; a missing text, or a wrong type, is refused with `result` 1 and a `reason`. An empty list comes as "
           "`null`. `a.b` stands for `{\"a\": {\"b\": ...}}`. "
           "[The handbook](handbook.md) shows how they play together.\n";
    std::ostringstream refused;
    for (uint32_t number = 1; number <= highest_command; ++number) {
        const JsonCmdEntry* entry = find_command(number);
        if (!entry) continue;
        if (entry->service == not_served) {
            refused << "- " << number << " `" << entry->name << "`\n";
            continue;
        }
        out << "\n## " << number << ' ' << entry->name << '\n';
        if (number == 1) {
            out << "\nStarts the service when it comes for the first time, and makes the [settings](settings.md) of "
                   "its "
                   "sections.\n";
            continue;
        }
        if (const char* remark = remark_on(number, command_remarks)) out << '\n' << remark << '\n';
        if (!entry->action.reads.empty()) out << '\n';
        std::set<std::string_view> shown;
        for (const Parameter& parameter : entry->action.reads)
            if (!*parameter.key || shown.insert(parameter.key).second) list(out, parameter);
        if (entry->action.answers.empty()) continue;
        out << "\nThe answer has in `param`:\n\n";
        for (const Parameter& parameter : entry->action.answers) list(out, parameter);
    }
    out << "\n## Always refused\n\nThese answer an error, whatever they bring along.\n\n" << refused.str();
}

// Whatever comes is explained.
bool events_are_explained() {
    bool all = true;
    for (uint32_t id = 0; id < CALL_E_MSG_BEGIN; ++id) {
        const CallEventEntry* row = text_row(id);
        if (!row || row->is_sent == (remark_on(id, event_remarks) != nullptr)) continue;
        std::cerr << CALLMPROC_MSG_GetString(id) << (row->is_sent ? " has no remark\n" : " never comes: no remark\n");
        all = false;
    }
    return all;
}

// A record with many members is described where it comes first.
using DescribedRecords = std::map<const Member*, std::string>;

void list_members(std::ostream& out, const CallEventEntry& row, const std::string& event, DescribedRecords& records) {
    for (const FromParameter& parameter : row.parameters)
        if (parameter.key)
            out << "- " << described({parameter.key, parameter.is_signed ? As::int32 : As::uint32, 0, 0})
                << (parameter.value == &CallEvent::param1 ? ", `param1`\n" : ", `param2`\n");
    const auto [first, is_new] = records.emplace(row.record.data(), event);
    if (is_new || row.record.size() < 5)
        list(out, row.record, "");
    else
        out << "- what `" << first->second << "` has\n";
    if (row.text) list(out, {row.text, As::text});
    if (row.list.count_key) list(out, {row.list.count_key});
    if (row.list.key) list(out, {row.list.key, As::uint32, row.list.members, true});
    for (const Parameter& parameter : row.added) list(out, parameter);
}

void write_events(std::ostream& out) {
    out << "# Events\n\n"
           "An event is a text such as `{\"description\": \"CALL_E_EVT_CALL_RINGBACK\", \"notify\": 98309, \"param\": "
           "{...}}`. C clients get the same events as numbers, without the 98304 that `notify` adds, and some more "
           "that "
           "have no text ([event_records.h](../include/zan_call/event_records.h)). Two are spelt otherwise there: "
           "`CALL_E_EVT_CALL_INCOMING`, `CALL_E_EVT_TO_UI_JOINT_RINGING`. Where a member comes "
           "from `param1` or `param2` of their callback it says so; `param1` of an event with a `call_id` is that "
           "id. An empty list comes as `null`.\n\nA name with dots says where a member stands: `a.b` is `{\"a\": "
           "{\"b\": ...}}`, and "
           "`confer_local_info.conf_callid_list.conferee_list` a list in an object in an object.\n";
    std::ostringstream never;
    DescribedRecords records;
    for (uint32_t id = 0; id < CALL_E_MSG_BEGIN; ++id) {
        const CallEventEntry* row = text_row(id);
        if (!row) continue;
        const std::string name = row->description ? row->description : CALLMPROC_MSG_GetString(id);
        if (!row->is_sent) {
            never << "- " << (id | 0x18000) << " `" << name << "`\n";
            continue;
        }
        out << "\n## " << (id | 0x18000) << ' ' << name << "\n\n" << remark_on(id, event_remarks) << '\n';
        if (!row->key) continue;
        if (std::string_view(row->key) != "param") out << "\nIts members stand in `" << row->key << "`.\n";
        std::ostringstream members;
        list_members(members, *row, name, records);
        if (!members.str().empty()) out << '\n' << members.str();
    }
    out << "\n## Never come\n\nThese have a number, but nothing sends them.\n\n" << never.str();
}

std::string range_of(const SettingItem& item) {
    switch (item.kind()) {
        case SettingKind::number:
            return std::to_string(item.lowest) + " to " + std::to_string(item.highest);
        case SettingKind::toggle:
            return item.highest ? "0 or 1" : "0";
        case SettingKind::text:
            return "text, up to " + std::to_string(item.highest - 1);
        case SettingKind::record:
            return "record of " + std::to_string(item.size) + " bytes";
        case SettingKind::pointer:
            return "function";
    }
    return {};
}

bool is_so(uint32_t id, bool (*SettingGroup::*question)(uint32_t id), bool otherwise) {
    const auto group = std::ranges::find(setting_groups, id >> 24, &SettingGroup::number);
    return group == setting_groups.end() ? otherwise : ((*group).*question)(id);
}

// Who can't write a text for a setting needs its number.
std::string shown_id(const SettingItem& item, bool has_text) {
    const bool of_account = is_so(item.id, &SettingGroup::is_of_account, false);
    char number[16] = "";
    if (!has_text || of_account) snprintf(number, sizeof number, " 0x%08X", item.id);
    return "`" + std::string(item.name) + "`" + number + (of_account ? " + account" : "");
}

// Clients can set these, but read only zeroes.
std::optional<uint32_t> unreadable_number(uint32_t id) {
    const MediaSettings& media = user_settings(0)->media;
    const auto payload_type = [](const VideoStreamSettings& stream) {
        return stream.codecs[codec_named("H264")].payload_type;
    };
    switch (id) {
        case CALL_D_CFG_VIDEO_H264_PT:
            return payload_type(media.video);
        case CALL_D_CFG_DATA_H264_PT:
            return payload_type(media.data);
        default:
            return std::nullopt;
    }
}

// Nothing where the setting leaves a reader's room as it was.
std::string number_in_store(const SettingItem& item) {
    if (const auto known = unreadable_number(item.id)) return std::to_string(*known);
    constexpr uint32_t untouched = 0xA5A5A5A5;
    uint32_t number = untouched;
    const auto group = std::ranges::find(setting_groups, item.id >> 24, &SettingGroup::number);
    if (group == setting_groups.end() || !group->get || group->get(item.id, {&number, sizeof number}) != 0) return "";
    if (number == untouched) return "";
    // Rates are read as fractions.
    const auto fraction = std::bit_cast<float>(number);
    if (number > item.highest && fraction >= 1 && fraction <= static_cast<float>(item.highest))
        return std::to_string(static_cast<uint32_t>(fraction));
    return std::to_string(number);
}

std::string value_in_store(const SettingItem& item) {
    std::array<char, 4096> text{};
    switch (item.kind()) {
        case SettingKind::number:
        case SettingKind::toggle:
            return number_in_store(item);
        case SettingKind::text:
            if (item.highest > text.size() || config::get(item.id, text.data(), item.highest) != 0 || !text[0])
                return "";
            return '`' + std::string(text.data()) + '`';
        default:
            return "";
    }
}

std::string start_value(const SettingItem& item) {
    const auto own = std::ranges::find(json_start_values, item.id, &StartValue::id);
    return value_in_store(item) + (own == json_start_values.end() ? "" : ", by texts " + std::to_string(own->value));
}

void write_settings(std::ostream& out) {
    out << "# Settings\n\n"
           "C clients make a setting with `zan_call_set_cfg` and its id. With texts it is a member of a section of "
           "command 1: `{\"cmd\": 1, \"param\": {\"audio\": {\"audio_aec\": 1}}}`. A member that is missing leaves its "
           "setting alone; an address and its port come together. Each account has a setting of its own where the id "
           "says "
           "*+ account*; texts set that of the first one. Some have another value for clients that write "
           "texts, from the first command 1 on. Where no "
           "value stands for the start there is none, or it can't be read.\n";
    std::set<uint32_t> shown;
    const auto line = [&](const std::string& key, const SettingItem& item, std::span<const Member> members) {
        shown.insert(item.id);
        out << "| " << key << " | " << shown_id(item, !key.empty()) << " | " << range_of(item);
        if (const char* remark = remark_on(item.id, setting_remarks)) out << ": " << remark;
        if (!is_so(item.id, &SettingGroup::is_used, true)) out << ": changes nothing";
        out << " | " << start_value(item) << " |\n";
        for (const Member& member : members) out << "| &nbsp;&nbsp;" << described(member) << " | | | |\n";
    };
    constexpr const char* head = " | Id | Value | At the start |\n|---|---|---|---|\n";
    for (const Section& section : sections()) {
        out << "\n## Section `" << section.key << "`\n\n| Member" << head;
        for (const SectionRow& row : section.rows) {
            const SettingItem* item = find_setting_item(row.id);
            if (!item) continue;
            const std::string key = row.set.apply == server
                                        ? std::string("`") + row.key + "_addr`, `" + row.key + "_port`"
                                        : std::string("`") + row.key + '`';
            line(key, *item, row.set.members);
        }
    }
    out << "\n## Only by their id\n\nClients that write texts call `zan_call_set_cfg` for these, too: "
           "[the handbook](handbook.md#several-accounts) shows how.\n\n| "
        << head;
    for (const SettingItem& item : setting_items())
        if (!shown.contains(item.id)) line("", item, {});
}

}  // namespace
}  // namespace zan

int main(int count, char** arguments) {
    if (count != 2 || !zan::events_are_explained() || zan::start_settings() != 0) return 1;
    const std::filesystem::path folder = arguments[1];
    std::filesystem::create_directories(folder);
    const struct {
        const char* name;
        void (*write)(std::ostream& out);
    } lists[] = {
        {"commands.md", zan::write_commands}, {"events.md", zan::write_events}, {"settings.md", zan::write_settings}};
    for (const auto& [name, write] : lists) {
        std::ofstream file(folder / name);
        write(file);
        if (!file.flush()) return 1;
    }
    zan::stop_settings();
    return 0;
}
