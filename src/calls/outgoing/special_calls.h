// Calls for a purpose: back to a shared line, by a short number, into a hunt group, for help.
#pragma once

#include "calls/call_record.h"

namespace zan::services {

uint32_t call_shared_line(CALL_S_BASIC_CALL& call);
uint32_t join_shared_line(CALL_S_BASIC_CALL& call);  // beside the colleague who talks there

uint32_t dial_abbreviation(CALL_S_BASIC_CALL& call, uint32_t call_type, const char* abbreviation);
uint32_t enter_conference_by_one_key(CALL_S_BASIC_CALL& call, const char* access_code);
uint32_t sign_hunt_group(CALL_S_BASIC_CALL& call, bool in, const char* group);
uint32_t call_for_help(CALL_S_BASIC_CALL& call, const char* number);
uint32_t call_back(CALL_S_BASIC_CALL& call, uint32_t kind, const char* number);

}  // namespace zan::services
