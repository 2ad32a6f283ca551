// Calls for a purpose: back to a shared line, by a short number, into a hunt group, for help.
#pragma once

#include <cstdint>

namespace zan {

uint32_t CallServiceSCARetrieveCall(uint32_t call_id);
uint32_t CallServiceSCAInsertCall(uint32_t call_id);
uint32_t CallServiceAbbrDialCall(uint32_t call_id, uint32_t call_type, const char* abbreviation);
uint32_t CallServiceStartAttendConfByOneKey(uint32_t call_id, const char* access_code);
uint32_t CallServiceHuntGroupSign(uint32_t call_id, uint32_t sign_out, const char* group);
uint32_t CallServiceStartEmergencyCall(uint32_t call_id, const char* number);
uint32_t CallServiceStartCallWithAim(uint32_t call_id, uint32_t kind, const char* number);

}  // namespace zan
