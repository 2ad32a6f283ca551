#include "json/cmd/config_sections.h"

#include <algorithm>
#include <string>

#include "common/log.h"

namespace zan {

static bool is_made_of(std::string_view name, std::string_view key) {
    constexpr std::string_view endings[] = {"", "_addr", "_port", "_count"};
    return name.starts_with(key) && std::ranges::count(endings, name.substr(key.size())) != 0;
}

// A misspelt name would never be noticed.
static void tell_of_strangers(std::span<const SectionRow> rows, const Json::Value& section) {
    constexpr std::string_view beside_others[] = {"multi_slice_table", "public_ipaddress"};
    for (const std::string& name : section.getMemberNames()) {
        const auto belongs_to = [&](const SectionRow& row) {
            return is_made_of(name, row.key) ||
                   std::ranges::any_of(row.set.members, [&](const Member& member) { return name == member.key; });
        };
        if (std::ranges::none_of(rows, belongs_to) && !std::ranges::count(beside_others, name))
            LOG_WARNING("\"%s\" is no setting of this section", name.c_str());
    }
}

Result apply_section(std::span<const SectionRow> rows, const Json::Value& section) {
    tell_of_strangers(rows, section);
    for (const SectionRow& row : rows)
        if (const uint32_t result = row.set.apply(row, section); result != 0) {
            LOG_ERROR("the value of \"%s\" can't be used: 0x%x", row.key, result);
            return result;
        }
    return 0;
}

Result pass_over(const char* key, const Json::Value& member) {
    if (!member.isNull()) LOG_WARNING("\"%s\" sets nothing: it has a wrong type or value", key);
    return 0;
}

Result number(const SectionRow& row, const Json::Value& section) {
    const Json::Value& member = section[row.key];
    if (!member.isUInt()) return pass_over(row.key, member);
    const uint32_t value = member.asUInt();
    return zan_call_set_cfg(row.id, &value);
}

Result text(const SectionRow& row, const Json::Value& section) {
    const Json::Value& member = section[row.key];
    return member.isString() ? Result{zan_call_set_cfg(row.id, member.asCString())} : pass_over(row.key, member);
}

Result flag(const SectionRow& row, const Json::Value& section) {
    const Json::Value& member = section[row.key];
    if (!member.isBool()) return pass_over(row.key, member);
    const uint32_t value = member.asUInt();
    return zan_call_set_cfg(row.id, &value);
}

Result server(const SectionRow& row, const Json::Value& section) {
    const Json::Value& address = section[std::string(row.key) + "_addr"];
    const Json::Value& port = section[std::string(row.key) + "_port"];
    if (!address.isString() || !port.isUInt()) {
        if (!address.isNull() || !port.isNull())
            LOG_WARNING("\"%s_addr\" and \"%s_port\" set nothing: it takes both, a text and a number", row.key,
                        row.key);
        return 0;
    }
    CALL_S_CFG_SERVER value{};
    if (address.asString().size() >= sizeof value.address) return CALL_E_ERR_PARAM_ERROR;
    put_text(value.address, sizeof value.address, address.asCString());
    value.port = port.asUInt();
    return zan_call_set_cfg(row.id, &value);
}

Result zero_or_one(const SectionRow& row, const Json::Value& section) {
    const Json::Value& member = section[row.key];
    if (member.isUInt() && member.asUInt() > 1) return 1;
    return number(row, section);
}

bool all_have_their_type(const Json::Value& section, std::span<const Member> members) {
    return std::ranges::all_of(members, [&](const Member& member) {
        const Json::Value& value = section[member.key];
        return member.as == As::text ? value.isString() : value.isUInt();
    });
}

}  // namespace zan
