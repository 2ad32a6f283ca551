// What conferences do in the stages of their members' calls.
#pragma once

#include "calls/stages.h"

namespace zan::conferences {

extern const StageTable picture_stages;

}  // namespace zan::conferences
