// A conference control beside this client can drive its calls.
#pragma once

#include "common/result.h"
#include "messages/call_message.h"

namespace zan {

constexpr uint32_t conference_control_operation = 10500;

Result control_conference(const CallMessage& message);

}  // namespace zan
