// On a desk phone: the PC that works together with it hears of each of its calls.
#pragma once

#include "calls/call_record.h"

namespace zan::linkage {

void report_new_call(const Call& call);  // somebody is about to dial

}  // namespace zan::linkage
