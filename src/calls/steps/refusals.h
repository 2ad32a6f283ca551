// The checks that most operations begin with. Each answers 0 or the code to refuse with, and has logged why.
#pragma once

#include "calls/call_record.h"
#include "common/result.h"
#include "common/service_right.h"

namespace zan {

// What only waits for far ends to answer is done now, as if they had agreed. Beside all else that runs it refuses.
Result finish_running_operation();
Result refuse_another_code_series();

// The number may be in a call already, or be this telephone's own; the account's settings say whether that matters.
Result refuse_number(uint32_t account, Protocol protocol, const char* number);

// Reads the account's right and its codes; refuses when the account doesn't have it.
Result refuse_without_right(uint32_t account, ServiceRight right, call_s_service_info* info);

}  // namespace zan
