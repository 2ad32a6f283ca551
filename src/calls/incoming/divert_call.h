// A ringing call is sent on to another number, by the user or by a setting.
#pragma once

#include "calls/call_record.h"
#include "calls/stage_arguments.h"
#include "common/result.h"

namespace zan {

namespace services {

Result divert(Call& call, const char* number);

}  // namespace services

Result divert_call(Call& call, const char* number, DivertReason why);

// True: the call has been dealt with. It may be gone.
bool forward_locally(Call& call, DivertReason when);

// Whoever calls the own number or address would reach itself.
bool is_own_number(const char* number, Protocol protocol);

}  // namespace zan
