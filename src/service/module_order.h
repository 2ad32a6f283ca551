// The parts of the service in the order of their start; they stop in the reverse order.
#pragma once

#include <cstddef>

#include "common/result.h"

namespace zan {

struct StartedModules {
    size_t count = 0;
};

// The first failure ends the start; `started` says what stop_modules() has to undo.
Result start_modules(StartedModules& started);
void stop_modules(StartedModules& started);

}  // namespace zan
