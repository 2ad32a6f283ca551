// Requests about devices tell only that they failed, not why.
#pragma once

#include "api/request_frame.h"

namespace zan {

inline uint32_t without_reason(uint32_t result) {
    if (result == 0) return 0;
    return with_call_codes(result) == result ? uint32_t{CALL_E_ERR_ERROR} : uint32_t{CALL_E_ERR_MESSAGE_ERROR};
}

inline uint32_t checked_result(const Answer& answer) {
    if (!answer.came()) return CALL_E_ERR_MESSAGE_ERROR;
    return answer.result == 0 ? 0 : uint32_t{CALL_E_ERR_ERROR};
}

}  // namespace zan
