// The mode of the media engine that some terminals' conferences need.
#pragma once

#include "calls/call_record.h"

namespace zan {

uint32_t start_vantor_mode(const Call& call, uint32_t flag);
void end_vantor_mode(const Call& call);

}  // namespace zan
