// The mode of the media engine that some terminals' conferences need.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"

namespace zan {

Result start_vantor_mode(const Call& call, uint32_t flag);
void end_vantor_mode(const Call& call);

}  // namespace zan
