// Most requests hand their parameters to one function, and its result is the answer.
#pragma once

#include <tuple>

#include "service/requests/request.h"
#include "zan_call/errors.h"

namespace zan {

// Numbers are the request's three parameters in their order, a text or record is its body.
template <auto operation>
void answer(Request& request) {
    const auto run = [&]<typename Answer, typename... P>(Answer (*act)(P...)) -> Result {
        const uint32_t numbers[] = {request.p1(), request.p2(), request.p3()};
        size_t next = 0;
        bool complete = true;
        [[maybe_unused]] const auto argument = [&]<typename T>(std::type_identity<T>) -> T {
            if constexpr (std::is_same_v<T, uint32_t>) {
                return numbers[next++];
            } else if constexpr (std::is_same_v<T, const char*>) {
                return request.text();
            } else {
                T record = request.record<std::remove_cvref_t<std::remove_pointer_t<T>>>();
                complete = complete && record;
                return record;
            }
        };
        const std::tuple<P...> arguments{argument(std::type_identity<P>{})...};
        if (!complete) return CALL_E_ERR_PARAM_ERROR;
        return std::apply(act, arguments);
    };
    request.reply(run(operation));
}

// Asks for a record by id and sends it, empty when the question failed.
template <auto question, typename Record>
void answer_record(Request& request) {
    Record record{};
    const uint32_t result = question(request.p1(), &record);
    request.reply_record(result, record);
}

}  // namespace zan
