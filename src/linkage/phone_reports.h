// On a desk phone: the PC that works together with it hears of each of its calls.
#pragma once

#include "calls/call_record.h"

namespace zan {

struct DataConferenceNotice;

namespace linkage {

// The PC shows the data of a call, where there is one.
void on_data_conference(Call& call, const DataConferenceNotice& notice);

}  // namespace linkage

}  // namespace zan
