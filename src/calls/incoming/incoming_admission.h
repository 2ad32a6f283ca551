// Whether an incoming call may ring, and what the client hears of one that may not.
#pragma once

#include <cstdint>

#include "common/result.h"

namespace zan {

struct Call;
struct ConnectionInfo;

Result admit_incoming_call(Call& call, const ConnectionInfo& info);

// A secretary's telephone rings for the boss.
Result take_secretary_line(uint32_t account, Call& call);

void tell_call_rejected(const ConnectionInfo& info, uint32_t cause);

}  // namespace zan
