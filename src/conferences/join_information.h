// Tells a conference server, in the call with it, where this client is.
#pragma once

#include "conferences/conference.h"

namespace zan::conferences {

// Tried again until it has gone out.
void tell_own_address(Conference& conference);

}  // namespace zan::conferences
