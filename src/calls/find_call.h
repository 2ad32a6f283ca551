// Ways to a call: by its id, by what carries its sound, or one after the other.
//
// Whoever knows a call only by its id looks it up once and hands the call on. After everything that may have ended it,
// it is looked up again.
#pragma once

#include <iterator>
#include <source_location>
#include <span>
#include <tuple>

#include "calls/call_record.h"
#include "common/log.h"
#include "zan_call/errors.h"

namespace zan {

// Null: there is no such call (any more).
Call* find_call(uint32_t call_id);

// By its session in the media engine.
Call* find_call_of_session(uint32_t session);

// Every place for a call; empty before the service has started.
std::span<Call> call_places();

// Goes from call to call. Each place is looked at when its turn comes: others may end meanwhile.
class NextCall {
public:
    using value_type = Call;
    using difference_type = std::ptrdiff_t;

    explicit NextCall(std::span<Call> places) : places_(places) { pass_free_places(); }

    Call& operator*() const { return places_.front(); }
    NextCall& operator++() {
        places_ = places_.subspan(1);
        pass_free_places();
        return *this;
    }
    void operator++(int) { ++*this; }
    bool operator==(std::default_sentinel_t) const { return places_.empty(); }

private:
    void pass_free_places() {
        while (!places_.empty() && !places_.front().in_use) places_ = places_.subspan(1);
    }

    std::span<Call> places_;
};

// The calls there are.
struct AllCalls {
    NextCall begin() const { return NextCall(call_places()); }
    std::default_sentinel_t end() const { return {}; }
};
inline AllCalls all_calls() { return {}; }

template <typename Condition>
Call* first_call(Condition condition) {
    for (Call& call : all_calls())
        if (condition(call)) return &call;
    return nullptr;
}

// A call, or why there is none.
struct FoundCall {
    Call* call = nullptr;
    uint32_t error = 0;

    explicit operator bool() const { return call != nullptr; }
    Call* operator->() const { return call; }
    Call& operator*() const { return *call; }
};

// Says in the log who asked for a call that doesn't exist: the function that the client has called, where one has.
inline FoundCall look_up(uint32_t call_id, std::source_location asker = std::source_location::current()) {
    FoundCall found{find_call(call_id)};
    if (!found) {
        const bool possible = (call_id & 0xFF) < max_call_count;
        found.error = possible ? CALL_E_ERR_CALLID_NOEXIT_ERROR : CALL_E_ERR_PARAM_ERROR;
        const std::string function =
            log::client_function ? log::client_function : log::plain_name(asker.function_name());
        if (log::wanted(log::error))
            log::write(ZAN_LOG_MODULE, log::error, function.c_str(), log::file_name(asker.file_name()),
                       static_cast<int>(asker.line()), "Get Call ID(0x%x) Error=0x%x", call_id, found.error);
    }
    return found;
}

// What a function takes, and what is given for it: for a call its id.
template <typename Parameter>
struct Argument {
    using Given = Parameter;

    Argument(Given given, std::source_location) : value(given) {}
    uint32_t error() const { return 0; }
    Parameter get() const { return value; }

    Parameter value;
};

template <typename Call>
    requires std::is_same_v<std::remove_const_t<Call>, zan::Call>
struct Argument<Call&> {
    using Given = uint32_t;

    Argument(Given call_id, std::source_location asker) : found(look_up(call_id, asker)) {}
    uint32_t error() const { return found.error; }
    Call& get() const { return *found; }

    FoundCall found;
};

template <auto act>
struct ById;

template <typename Answer, typename... Parameters, Answer (*act)(Parameters...)>
struct ById<act> {
    static_assert(!std::is_same_v<Answer, bool>, "a missing call is no answer to yes or no");
    using Outcome = std::conditional_t<std::is_void_v<Answer>, uint32_t, Answer>;

    static Outcome run(typename Argument<Parameters>::Given... given) {
        const auto asker = std::source_location::current();
        const std::tuple<Argument<Parameters>...> arguments{Argument<Parameters>(given, asker)...};
        return std::apply(
            [](const auto&... argument) -> Outcome {
                uint32_t error = 0;
                if (((error = argument.error()) || ...)) return error;
                if constexpr (std::is_void_v<Answer>)
                    return act(argument.get()...), 0;
                else
                    return act(argument.get()...);
            },
            arguments);
    }
};

// The same function, for a caller who has the id of a call instead of the call.
template <auto act>
constexpr auto for_call = &ById<act>::run;

}  // namespace zan
