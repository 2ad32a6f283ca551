// The stages of a call's life, and the rows that say who acts in them.
#pragma once

#include <span>
#include <type_traits>

#include "calls/stage_arguments.h"

namespace zan {

enum CALL_E_CALL_STAGE : uint32_t {
    CALL_E_CALL_STAGE_CREATE = 0,
    CALL_E_CALL_STAGE_BEFORE_START = 1,
    CALL_E_CALL_STAGE_START = 2,
    CALL_E_CALL_STAGE_AFTER_START = 3,
    CALL_E_CALL_STAGE_CONNECTED = 5,
    CALL_E_CALL_STAGE_END = 6,
    CALL_E_CALL_STAGE_LOCAL_ENDED = 7,
    CALL_E_CALL_STAGE_ENDED = 8,
    CALL_E_CALL_STAGE_DESTROY = 9,
    CALL_E_CALL_STAGE_BEFORE_INCOMING = 10,
    CALL_E_CALL_STAGE_INCOMING = 12,
    CALL_E_CALL_STAGE_ALERTING = 13,
    CALL_E_CALL_STAGE_ACCEPT = 14,
    CALL_E_CALL_STAGE_AFTER_ACCEPT = 15,
    CALL_E_CALL_STAGE_OPEN_CHANNEL = 16,
    CALL_E_CALL_STAGE_HOLD = 18,
    CALL_E_CALL_STAGE_HOLD_RESULT = 19,
    CALL_E_CALL_STAGE_UNHOLD = 20,
    CALL_E_CALL_STAGE_UNHOLD_RESULT = 21,
    CALL_E_CALL_STAGE_BE_HOLD = 22,
    CALL_E_CALL_STAGE_BE_UNHOLD = 23,
    CALL_E_CALL_STAGE_BLD_TRANSFER = 24,
    CALL_E_CALL_STAGE_ATD_TRANSFER = 26,
    CALL_E_CALL_STAGE_DIVERT = 28,
    CALL_E_CALL_STAGE_DTMF = 29,
    CALL_E_CALL_STAGE_REMOTE_INFO = 30,
};
constexpr uint32_t stage_count = 31;

enum class AfterRow : uint32_t {
    next = 0,           // whatever the result
    undo_on_error = 1,  // a failure undoes the stage and ends it
    stop = 2,           // its result is the stage's
};

struct CALL_S_STAGE_PROC {
    uint32_t stage;
    uint32_t (*judge)(uint32_t call_id, const StageArgument& argument);  // 0: the row is skipped
    uint32_t (*process)(uint32_t call_id, const StageArgument& argument);
    void (*undo)(uint32_t call_id);  // may be null
    AfterRow mode;
};

// Fits a function that takes only the call, or the call and one kind of argument, into a row.
template <auto function>
uint32_t in_stage(uint32_t call_id, const StageArgument& argument) {
    if constexpr (std::is_invocable_v<decltype(function), uint32_t>) {
        return function(call_id);
    } else {
        return []<typename Result, typename T>(Result (*act)(uint32_t, T), uint32_t id, const StageArgument& given) {
            const T* value = std::get_if<T>(&given);
            return act(id, value ? *value : T{});
        }(function, call_id, argument);
    }
}

extern const std::span<const CALL_S_STAGE_PROC> CallStageProcTable;

// Hands the table to a new call.
uint32_t CallMainRegCallStageTable(uint32_t call_id);

}  // namespace zan
