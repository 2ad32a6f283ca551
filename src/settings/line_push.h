// What the SIP stack gets again after a setting changed.
#pragma once

#include <cstdint>

#include "common/result.h"

namespace zan {

// An account's line: servers, names, times, allowed methods. A stack that refuses it doesn't fail the setting.
Result push_line(uint32_t account);

// One for all lines.
Result push_session_timer(uint32_t account);

}  // namespace zan
