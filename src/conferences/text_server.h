// What only the text-controlled server is told.
#pragma once

#include "conferences/conference.h"

namespace zan::conferences {

uint32_t tell_terminal_type(Conference& conference);
uint32_t tell_of_paired_phone(Conference& conference);

}  // namespace zan::conferences
