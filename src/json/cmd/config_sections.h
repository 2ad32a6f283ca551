// The sections of the first command: each member of a section sets one setting of the call service.
#pragma once

#include <json/value.h>

#include <cstdint>
#include <span>
#include <vector>

#include "common/result.h"
#include "json/base/record_members.h"
#include "zan_call/config.h"
#include "zan_call/config_records.h"
#include "zan_call/errors.h"

namespace zan {

struct SectionRow;

// What sets a setting, and the members of the object that it reads, if it reads one.
struct Setter {
    using Apply = Result (*)(const SectionRow& row, const Json::Value& section);

    constexpr Setter(Apply apply, std::span<const Member> members = {}) : apply(apply), members(members) {}

    Apply apply;
    std::span<const Member> members;
};

// A member that is missing, or of another JSON type, sets nothing and is no error.
struct SectionRow {
    const char* key;
    uint32_t id;
    Setter set;
};

struct Section {
    const char* key;
    std::span<const SectionRow> rows;
};
std::vector<Section> sections();  // in the order in which they are applied

// What the first command changes before its sections are applied.
struct StartValue {
    uint32_t id, value;
};
extern const std::span<const StartValue> json_start_values;

// 0, or the first refusal, which ends the section.
Result apply_section(std::span<const SectionRow> rows, const Json::Value& section);

// For a member that a row can't take: a client's log tells why nothing changed.
Result pass_over(const char* key, const Json::Value& member);

Result number(const SectionRow& row, const Json::Value& section);
Result text(const SectionRow& row, const Json::Value& section);
Result flag(const SectionRow& row, const Json::Value& section);

// Its members are key + "_addr" and key + "_port".
Result server(const SectionRow& row, const Json::Value& section);

// Numbers that are refused here although the setting would take them.
template <uint32_t limit>
Result number_below(const SectionRow& row, const Json::Value& section) {
    const Json::Value& value = section[row.key];
    return value.isUInt() && value.asUInt() < limit ? number(row, section) : pass_over(row.key, value);
}

// For what protects conversations: with an unreadable number the user would believe that it is set.
template <Setter::Apply set>
Result readable(const SectionRow& row, const Json::Value& section) {
    const Json::Value& value = section[row.key];
    return value.isNull() || value.isUInt() ? set(row, section) : Result{CALL_E_ERR_PARAM_ERROR};
}

// Anything but 0 and 1 ends the section.
Result zero_or_one(const SectionRow& row, const Json::Value& section);

template <typename Record, const auto& members>
Result set_record(const SectionRow& row, const Json::Value& section) {
    const Json::Value& object = section[row.key];
    if (!object.isObject()) return pass_over(row.key, object);
    Record value{};
    read_members(object, members, &value);
    return zan_call_set_cfg(row.id, &value);
}

// An object whose members are the record's fields.
template <typename Record, const auto& members>
constexpr Setter record{set_record<Record, members>, members};

bool all_have_their_type(const Json::Value& section, std::span<const Member> members);

template <typename Record, const auto& members>
Result set_spread_record(const SectionRow& row, const Json::Value& section) {
    if (!all_have_their_type(section, members)) return 0;
    Record value{};
    read_members(section, members, &value);
    return zan_call_set_cfg(row.id, &value);
}

// A record whose fields stand in the section itself; one that is missing leaves the setting alone.
template <typename Record, const auto& members>
constexpr Setter spread_record{set_spread_record<Record, members>, members};

// No table that a phone needs is longer; a larger count comes from a broken client.
constexpr uint32_t most_table_rows = 1024;

template <typename Row, const auto& members>
std::vector<Row> table_rows(const Json::Value& rows, uint32_t count) {
    if (count > most_table_rows) return {};
    std::vector<Row> table(count);
    for (uint32_t i = 0; i < count; ++i) read_members(rows[i], members, &table[i]);
    return table;
}

inline constexpr Member port_range[] = {
    MEMBER("min_port", CALL_S_CFG_PORT_RANGE, min_port),
    MEMBER("max_port", CALL_S_CFG_PORT_RANGE, max_port),
};

extern const std::span<const SectionRow> network_settings, sip_settings, account_settings, login_settings,
    media_settings, audio_settings, h323_settings, call_settings, conf_settings, service_settings;

}  // namespace zan
