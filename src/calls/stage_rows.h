// Short words for the rows of a call's stages.
#pragma once

#include "calls/call_record.h"
#include "calls/stages.h"
#include "common/result.h"

namespace zan::stage_rows {

constexpr auto always = nullptr;
constexpr auto next = AfterRow::next;
constexpr auto stop_on_error = AfterRow::stop_on_error;
constexpr auto stop = AfterRow::stop;

// What a stage hands on by its address may be taken as a reference.
template <typename T>
T given(const StageArgument& argument) {
    if constexpr (std::is_reference_v<T>) {
        return *std::get<std::remove_reference_t<T>*>(argument);
    } else {
        const T* value = std::get_if<T>(&argument);
        return value ? *value : T{};
    }
}

// Fits a function into a row that takes the call, and perhaps one kind of argument.
template <auto function>
Result in_stage(Call& call, const StageArgument& argument) {
    return [&]<typename Answer, typename... What>(Answer (*act)(Call&, What...)) -> Result {
        if constexpr (std::is_void_v<Answer>)
            return act(call, given<What>(argument)...), 0;
        else
            return act(call, given<What>(argument)...);
    }(function);
}

}  // namespace zan::stage_rows
