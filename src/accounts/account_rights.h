// What the user of an account may do, as its servers say.
#pragma once

#include <string>

#include "common/result.h"
#include "common/service_right.h"

struct call_s_service_info;

namespace zan {

enum class DivertReason;

Result get_service_right(uint32_t account, ServiceRight right, call_s_service_info* record);
bool voicemail_subscription_is_on(uint32_t account);
bool call_waiting_right_is_on(uint32_t account);

// Where this telephone itself sends a call on. Empty: nowhere, or the server does it.
std::string local_forward_target(uint32_t account, DivertReason when);

}  // namespace zan
