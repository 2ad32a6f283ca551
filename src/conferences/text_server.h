// What only the text-controlled server is told.
#pragma once

#include "common/result.h"
#include "conferences/conference.h"

namespace zan::conferences {

Result tell_terminal_type(Conference& conference);
Result tell_of_paired_phone(Conference& conference);

}  // namespace zan::conferences
