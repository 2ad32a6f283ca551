// Requests about devices tell only that they failed, not why.
#pragma once

#include "service/client_work.h"

namespace zan {

inline uint32_t without_reason(uint32_t result) {
    if (result == 0) return 0;
    return with_call_codes(result) == result ? uint32_t{CALL_E_ERR_ERROR} : uint32_t{CALL_E_ERR_MESSAGE_ERROR};
}

}  // namespace zan
