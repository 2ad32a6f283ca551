// A call as the client sees it.
#pragma once

#include "calls/call_record.h"

namespace zan {

struct PA_S_CONNECTION_INFO;

CALL_S_CALL_INFO info_of(const CALL_S_BASIC_CALL& call);
CALL_S_CALL_INFO info_of(const PA_S_CONNECTION_INFO& refused_caller);

}  // namespace zan
