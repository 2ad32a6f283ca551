// Requests for any command, made from the table that reads them.
#pragma once

#include <json/value.h>

#include <string>

#include "json/cmd/command_rows.h"

namespace zan::test {

// "object.member" and "list[].member".
inline Json::Value& at_path(Json::Value& object, std::string path) {
    Json::Value* value = &object;
    for (size_t dot; (dot = path.find('.')) != path.npos; path.erase(0, dot + 1)) {
        std::string part = path.substr(0, dot);
        const bool is_list = part.ends_with("[]");
        if (is_list) part.erase(part.size() - 2);
        value = &(*value)[part];
        if (is_list) value = &(*value)[0];
    }
    return (*value)[path];
}

// A list gets one entry.
template <typename ValueOf>
Json::Value request_for(const JsonCmdEntry& entry, ValueOf value_of) {
    Json::Value request;
    request["cmd"] = entry.cmd;
    for (const Parameter& parameter : entry.action.reads) {
        Json::Value& param = request["param"];
        Json::Value& value = *parameter.key ? at_path(param, parameter.key) : param;
        Json::Value& object = parameter.is_list ? value[0] : value;
        if (parameter.members.empty()) object = value_of(parameter.key, parameter.as);
        for (const Member& member : parameter.members) {
            Json::Value& place = at_path(object, member.key);
            if (member.as != As::words) place = value_of(member.key, member.as);
            for (uint16_t at = 0; member.as == As::words && at < member.size; at += 4)
                place.append(value_of(member.key, As::int32));
        }
    }
    return request;
}

}  // namespace zan::test
