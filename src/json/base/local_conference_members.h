// The conference on this machine, as replies and events show it.
#pragma once

#include <json/value.h>

#include "zan_call/conferences.h"

namespace zan {

// Adds "confer_local_info".
void write_local_conference(Json::Value& param, const call_s_confer_local_info& conference);

void write_conferee(Json::Value& param, const call_a_conferee_info& conferee);

}  // namespace zan
