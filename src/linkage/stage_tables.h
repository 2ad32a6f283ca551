// What the calls of a paired phone, and those that a server places, do in the stages of calls.
#pragma once

#include "calls/incoming/offered_call.h"
#include "calls/stages.h"

namespace zan::linkage {

// The user's other telephone may be the one that has to take an offered call.
std::optional<Result> leave_to_other_telephone(ConnectionInfo& caller);

extern const StageTable help_stages;
extern const StageTable steering_stages;
extern const StageTable staying_phone_call_stages;
extern const StageTable click_to_dial_stages;
extern const StageTable voice_stages;
extern const StageTable phone_report_stages;

}  // namespace zan::linkage
