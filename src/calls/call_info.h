// A call as the client sees it.
#pragma once

#include "calls/call_record.h"

namespace zan {

struct ConnectionInfo;

CALL_S_CALL_INFO info_of(const Call& call);
CALL_S_CALL_INFO info_of(const ConnectionInfo& refused_caller);

}  // namespace zan
