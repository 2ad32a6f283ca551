// A conference control beside this client can drive its calls: it sends messages to the module "call".
#pragma once

#include "common/result.h"

namespace zan {

// From here on its requests are taken; they wait until the call thread runs.
Result open_to_conference_control();

// Afterwards it hears that nobody serves it, also where it waits.
void close_to_conference_control();

}  // namespace zan
