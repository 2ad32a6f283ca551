#include "json/base/local_conference_members.h"

#include <algorithm>

#include "json/base/record_members.h"

namespace zan {

namespace {

constexpr Member conference_members[] = {
    MEMBER("conf_id", call_s_confer_local_info, confid),
    MEMBER("sip_account_id", call_s_confer_local_info, accountid),
    MEMBER("creator_call_id", call_s_confer_local_info, creator_callid),
    MEMBER("creator_line_id", call_s_confer_local_info, creator_lineid),
    MEMBER("conf_state", call_s_confer_local_info, state),
    MEMBER("locconf_type", call_s_confer_local_info, type),
};

constexpr Member conferee_members[] = {
    MEMBER("call_id", call_a_conferee_info, callid),
    MEMBER("is_muted", call_a_conferee_info, is_mute),
    MEMBER("talk_state", call_a_conferee_info, talk_state),
};

}  // namespace

void write_local_conference(Json::Value& param, const call_s_confer_local_info& conference) {
    Json::Value& shown = param["confer_local_info"];
    write_members(shown, conference_members, &conference);
    const uint32_t count = std::min<uint32_t>(conference.conferee_num, std::size(conference.conferees));
    Json::Value& members = shown["conf_callid_list"];
    members["count"] = count;
    Json::Value& list = members["conferee_list"];
    for (uint32_t i = 0; i < count; ++i) write_conferee(list.append(Json::Value()), conference.conferees[i]);
}

void write_conferee(Json::Value& param, const call_a_conferee_info& conferee) {
    write_members(param, conferee_members, &conferee);
}

}  // namespace zan
