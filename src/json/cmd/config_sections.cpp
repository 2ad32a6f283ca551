#include "json/cmd/config_sections.h"

#include <algorithm>
#include <string>

namespace zan {

Result apply_section(std::span<const SectionRow> rows, const Json::Value& section) {
    for (const SectionRow& row : rows)
        if (const uint32_t result = row.set.apply(row, section); result != 0) return result;
    return 0;
}

Result number(const SectionRow& row, const Json::Value& section) {
    const Json::Value& member = section[row.key];
    if (!member.isUInt()) return 0;
    const uint32_t value = member.asUInt();
    return zan_call_set_cfg(row.id, &value);
}

Result text(const SectionRow& row, const Json::Value& section) {
    const Json::Value& member = section[row.key];
    return member.isString() ? zan_call_set_cfg(row.id, member.asCString()) : 0;
}

Result flag(const SectionRow& row, const Json::Value& section) {
    const Json::Value& member = section[row.key];
    if (!member.isBool()) return 0;
    const uint32_t value = member.asUInt();
    return zan_call_set_cfg(row.id, &value);
}

Result server(const SectionRow& row, const Json::Value& section) {
    const Json::Value& address = section[std::string(row.key) + "_addr"];
    const Json::Value& port = section[std::string(row.key) + "_port"];
    if (!address.isString() || !port.isUInt()) return 0;
    CALL_S_CFG_SERVER value{};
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
