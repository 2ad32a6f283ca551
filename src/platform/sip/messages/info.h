// Short notes between the two ends of a call (INFO).
#pragma once

#include "platform/sip/calls/call.h"

namespace zan::sip {

void on_info(Call& call, uint64_t id, const Message& message);

}  // namespace zan::sip
