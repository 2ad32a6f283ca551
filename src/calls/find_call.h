// The door for whoever knows a call only by its id: a client, the signalling, a clock.
#pragma once

#include <source_location>

#include "calls/call_record.h"
#include "common/log.h"
#include "zan_call/errors.h"

namespace zan {

struct FoundCall {
    CALL_S_BASIC_CALL* call = nullptr;
    uint32_t error = 0;

    explicit operator bool() const { return call != nullptr; }
    CALL_S_BASIC_CALL* operator->() const { return call; }
    CALL_S_BASIC_CALL& operator*() const { return *call; }
};

// Says in the log who asked for a call that doesn't exist.
inline FoundCall look_up(uint32_t call_id, std::source_location asker = std::source_location::current()) {
    FoundCall found{find_call(call_id)};
    if (!found) {
        const bool possible = (call_id & 0xFF) < CALL_D_MAX_CALL_NUM;
        found.error = possible ? CALL_E_ERR_CALLID_NOEXIT_ERROR : CALL_E_ERR_PARAM_ERROR;
        if (log::wanted(log::error))
            log::write(ZAN_LOG_MODULE, log::error, asker.function_name(), log::file_name(asker.file_name()),
                       static_cast<int>(asker.line()), "Get Call ID(0x%x) Error=0x%x", call_id, found.error);
    }
    return found;
}

template <auto act>
struct ById;

template <typename... Rest, uint32_t (*act)(CALL_S_BASIC_CALL&, Rest...)>
struct ById<act> {
    static uint32_t run(uint32_t call_id, Rest... rest) {
        const FoundCall call = look_up(call_id);
        return call ? act(*call, rest...) : call.error;
    }
};

template <uint32_t (*act)(CALL_S_BASIC_CALL&, const CALL_S_BASIC_CALL&)>
struct ById<act> {
    static uint32_t run(uint32_t call_id, uint32_t other_id) {
        const FoundCall call = look_up(call_id);
        if (!call) return call.error;
        const FoundCall other = look_up(other_id);
        return other ? act(*call, *other) : other.error;
    }
};

// The same function, for a caller who has the call's id instead of the call.
template <auto act>
constexpr auto for_call = &ById<act>::run;

}  // namespace zan
