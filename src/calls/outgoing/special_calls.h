// Calls for a purpose: back to a shared line, by a short number, into a hunt group, for help.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"

namespace zan {

// Whether a call into a conference by one key has worked; of other calls nothing.
void tell_one_key_result(const Call& call, uint32_t result);

// While somebody calls for help: who couldn't be asked to wait, or is only now back from a hold, waits on this side
// alone. Runs after everything that happens on the call thread.
void keep_others_waiting();

// In place of one that still rings.
Result call_for_help_anew(Call& call, const char* number);

namespace services {

Result call_shared_line(Call& call);
Result join_shared_line(Call& call);  // beside the colleague who talks there

Result dial_abbreviation(Call& call, CallType type, const char* abbreviation);
Result enter_conference_by_one_key(Call& call, const char* access_code);
Result sign_hunt_group(Call& call, bool in, const char* group);
Result call_for_help(Call& call, const char* number);

}  // namespace services

}  // namespace zan
