// A call of two that runs beside a conference: its far end is heard there through this client, or shares only its data.
#pragma once

#include "common/result.h"
#include "conferences/conference.h"

namespace zan::conferences {

// This client mixes the call's sound into the conference.
Result join_here(Conference& conference, Call& call);
bool hears_others_here(const Conference& conference);
Result talk_with_all(const Conference& conference);
// The conference is over here; the call may go on, as any other.
void stop_hearing_here(const Conference& conference);

}  // namespace zan::conferences
