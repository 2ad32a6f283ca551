// Calls for a purpose: back to a shared line, by a short number, into a hunt group, for help.
#pragma once

#include "calls/call_record.h"

namespace zan::services {

uint32_t call_shared_line(Call& call);
uint32_t join_shared_line(Call& call);  // beside the colleague who talks there

uint32_t dial_abbreviation(Call& call, uint32_t call_type, const char* abbreviation);
uint32_t enter_conference_by_one_key(Call& call, const char* access_code);
uint32_t sign_hunt_group(Call& call, bool in, const char* group);
uint32_t call_for_help(Call& call, const char* number);
uint32_t call_back(Call& call, uint32_t kind, const char* number);

}  // namespace zan::services
