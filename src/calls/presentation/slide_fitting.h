// The size and rate in which slides go out.
#pragma once

#include "calls/call_record.h"

namespace zan {

// What was agreed on, fitted to what the far end shows and, where the client draws the slides, to its screen.
void fit_slides(const Call& call, media::ChannelRecord& channel);

}  // namespace zan
