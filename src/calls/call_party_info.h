// Who calls whom, as the user dialled it or as the far end says.
#pragma once

#include "calls/call_record.h"

namespace zan {

struct ConnectionInfo;

uint32_t client_transport(uint32_t transport);  // as clients count them

void save_caller_and_line(Call& call, const ConnectionInfo& info);

}  // namespace zan
