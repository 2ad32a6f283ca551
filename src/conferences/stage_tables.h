// What conferences do in the stages of their members' calls.
#pragma once

#include "calls/stages.h"

namespace zan::conferences {

extern const StageTable conference_stages;
extern const StageTable conference_end_stages;
extern const StageTable picture_stages;
extern const StageTable two_party_stages;

}  // namespace zan::conferences
