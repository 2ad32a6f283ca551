// Whether one more call fits, with pictures or without: each account says how many it may have.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"

namespace zan {

// One more call may fit only without its picture: then it becomes an audio call.
Result refuse_without_room(uint32_t account, CallType* type);
Result refuse_without_room_for_picture(uint32_t account);  // in a call that has none

}  // namespace zan
