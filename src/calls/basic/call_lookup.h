// Finds a call, and says in the log who asked for one that doesn't exist.
#pragma once

#include <source_location>

#include "calls/call_record.h"
#include "common/log.h"
#include "zan_call/errors.h"

namespace zan {

// Must be tested before use: the operators don't check for null. look_up sets the error only when
// there is no call.
struct FoundCall {
    CALL_S_BASIC_CALL* call = nullptr;
    uint32_t error = 0;

    explicit operator bool() const { return call != nullptr; }
    CALL_S_BASIC_CALL* operator->() const { return call; }
    CALL_S_BASIC_CALL& operator*() const { return *call; }
};

// The default is evaluated at the caller, so the log names the function that asked.
inline FoundCall look_up(uint32_t call_id, std::source_location asker = std::source_location::current()) {
    FoundCall found{find_call(call_id)};
    if (!found) {
        // Only the lowest byte is compared with the limit: 0x1205 counts as 5. Below it, the call
        // merely doesn't exist; otherwise the number itself is wrong.
        const bool possible = (call_id & 0xFF) < CALL_D_MAX_CALL_NUM;
        found.error = possible ? CALL_E_ERR_CALLID_NOEXIT_ERROR : CALL_E_ERR_PARAM_ERROR;
        if (log::wanted(log::error))
            log::write(ZAN_LOG_MODULE, log::error, asker.function_name(), log::file_name(asker.file_name()),
                       static_cast<int>(asker.line()), "Get Call ID(0x%x) Error=0x%x", call_id, found.error);
    }
    return found;
}

}  // namespace zan
