// On a desk phone: the PC that works together with it hears of each of its calls.
#pragma once

#include "calls/call_record.h"

namespace zan {

struct DataConferenceNotice;

namespace linkage {

void report_new_call(const Call& call);  // somebody is about to dial

// True: the PC shows the data of this call.
bool is_shown_on_pc(const Call& call, const DataConferenceNotice& notice);

}  // namespace linkage

}  // namespace zan
