// The calls there are, 24 at most, and questions about them.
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
// However many there are. The place beyond the 24 is for an id that may be for help: a call begins there only when
// another one has given way to it.
FoundCall open_another_call(uint32_t account);
bool has_all_calls();
bool has_one_call_too_many();

// The one that is talked in or rings; null: none outside the local conference.
const Call* current_call();
const Call* emergency_call();  // that rings, else the one that is talked in; null: nobody calls for help
bool no_other_call(uint32_t call_id);
// 1: another call rings, talks or waits. A stranger's counts only once it has been answered.
bool another_call_is_busy(uint32_t call_id);
bool another_stranger_rings(uint32_t call_id);
bool remote_control_call_exists();
Result get_calls_of_account(uint32_t account, uint32_t* call_ids, uint32_t* count);
size_t connected_calls();
bool call_with_number_exists(const char* number);
bool is_in_remote_conference();
bool registered_number_is_being_called(uint32_t account, const char* number, Feature feature);

}  // namespace zan
