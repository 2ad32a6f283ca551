// What the SIP stack gets again after a setting changed.
#pragma once

#include <cstdint>

#include "common/result.h"

namespace zan {

// An account's line: servers, names, times, allowed methods. A stack that refuses it doesn't fail the setting.
Result push_line(uint32_t account);

// What holds for all lines: session timer, T1 and T2, the mark of its packets.
Result push_stack_settings(uint32_t account);

}  // namespace zan
