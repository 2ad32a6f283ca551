// Pages of text for whoever looks for a fault: the calls there are, the settings, what signalling and media know.
#pragma once

#include "common/result.h"
#include "zan_call/config.h"

namespace zan {

// The text goes to the client, together with the two numbers that say who asked.
Result run_debug_command(uint32_t command, const CALL_S_DEBUG_COMMAND* who_and_what);

}  // namespace zan
