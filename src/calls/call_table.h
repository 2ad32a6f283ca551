// The calls there are: 24 places, and questions about who is in them.
#pragma once

#include "calls/find_call.h"
#include "common/calls_of_account.h"
#include "common/result.h"

namespace zan {

Result start_call_table();
void stop_call_table();

// With several users there is one call at a time: a stranger's that only rings gives way.
void make_room_for_call();
FoundCall open_call(uint32_t account);

// The one that is talked in or rings; null: none outside the local conference.
const Call* current_call();
bool no_other_call(uint32_t call_id);
// 1: another call rings, talks or waits. A stranger's counts only once it has been answered.
bool another_call_is_busy(uint32_t call_id);
bool another_stranger_rings(uint32_t call_id);
bool remote_control_call_exists();
size_t connected_calls();
bool call_with_number_exists(std::string_view number);
bool is_in_remote_conference();
bool code_is_being_dialled(uint32_t account, std::string_view code, Feature feature);
// 1: one more call of this kind doesn't fit; `reason` tells why.
Result check_call_resources(CallType type, bool exists, bool encrypted, uint32_t* reason, uint32_t account);

}  // namespace zan
