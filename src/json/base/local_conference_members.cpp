/*
 * Turns the record of a local conference into the "confer_local_info" object. The conference's own
 * fields are written from a table first, then its conferees are appended one by one below
 * "conf_callid_list", which the table's last entry has already created. A second table describes
 * the same layout as parameters.
 */
#include "json/base/local_conference_members.h"

#include <algorithm>

namespace zan {

static constexpr Member conference_members[] = {
    MEMBER("conf_id", call_s_confer_local_info, confid),
    MEMBER("sip_account_id", call_s_confer_local_info, accountid),
    MEMBER("creator_call_id", call_s_confer_local_info, creator_callid),
    MEMBER("creator_line_id", call_s_confer_local_info, creator_lineid),
    MEMBER("conf_state", call_s_confer_local_info, state),
    MEMBER("locconf_type", call_s_confer_local_info, type),
    MEMBER("conf_callid_list.count", call_s_confer_local_info, conferee_num),
};

constinit const Parameter local_conference_added[] = {
    {"confer_local_info", As::uint32, conference_members},
    {"confer_local_info.conf_callid_list.conferee_list", As::uint32, conferee_members, true},
};

void write_local_conference(Json::Value& param, const call_s_confer_local_info& conference) {
    call_s_confer_local_info shown = conference;
    // The count is cut to the array's length, so the loop stays inside it and the shown count
    // matches the list. An array of 5 with a count of 9 gives 5.
    shown.conferee_num = std::min<uint32_t>(conference.conferee_num, std::size(conference.conferees));
    Json::Value& object = param["confer_local_info"];
    write_members(object, conference_members, &shown);
    // With no conferees nothing is appended, and the member stays null instead of becoming an
    // empty list.
    Json::Value& list = object["conf_callid_list"]["conferee_list"];
    for (uint32_t i = 0; i < shown.conferee_num; ++i)
        write_members(list.append(Json::Value()), conferee_members, &shown.conferees[i]);
}

}  // namespace zan
