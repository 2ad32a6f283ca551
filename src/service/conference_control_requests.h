// A conference control beside this client can drive its calls.
#pragma once

#include "messages/call_message.h"

namespace zan {

constexpr uint32_t conference_control_operation = 10500;

uint32_t control_conference(const CallMessage& message);

}  // namespace zan
