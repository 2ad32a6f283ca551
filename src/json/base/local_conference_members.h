// The conference on this machine, as replies and events show it.
#pragma once

#include <json/value.h>

#include "json/base/record_members.h"
#include "zan_call/conferences.h"

namespace zan {

// Adds "confer_local_info".
void write_local_conference(Json::Value& param, const call_s_confer_local_info& conference);
extern const Parameter local_conference_added[2];

inline constexpr Member conferee_members[] = {
    MEMBER("call_id", call_a_conferee_info, callid),
    MEMBER("is_muted", call_a_conferee_info, is_mute),
    MEMBER("talk_state", call_a_conferee_info, talk_state),
};

}  // namespace zan
