// How the functions of the C interface reach the service: each names the function that does the work. That one runs on
// the call thread, with copies of what the client gave.
//
//     uint32_t zan_call_blind_transfer(uint32_t callid, const char* number) {
//         return run<for_call<services::blind_transfer>>(callid, number);
//     }
#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <tuple>

#include "platform/call_thread/place.h"
#include "service/client_arguments.h"
#include "zan_call/errors.h"

namespace zan {

// From here on clients' work is taken; it waits until the call thread runs.
void open_to_clients();
// From here on clients are told that nobody serves them, those who wait as soon as the service forgets its work.
void close_to_clients();

// For a text that is handled later: what it asks for is done in its turn among the requests.
call_thread::PlacePointer place_for_text();

constexpr std::chrono::milliseconds usual_time{3000};

// 0: it is done. Else it never will be, or not in time: ZAN_MSG_ERR_NO_RECEIVER, ZAN_MSG_ERR_TIMEOUT.
uint32_t do_and_wait(std::function<void()> work, std::chrono::milliseconds limit = usual_time,
                     const char* function = __builtin_FUNCTION());

// 0: it is on its way.
uint32_t do_later(std::function<void()> work, const char* function = __builtin_FUNCTION());

// A code of the call service also for a request that nobody has answered.
inline uint32_t with_call_codes(uint32_t result) {
    if (result == static_cast<uint32_t>(ZAN_MSG_ERR_TIMEOUT)) return CALL_E_ERR_SYSTEM_ERROR;
    return result == static_cast<uint32_t>(ZAN_MSG_ERR_NO_RECEIVER) ? uint32_t{CALL_E_ERR_MESSAGE_ERROR} : result;
}

uint32_t refuse_missing_argument(const char* function);

// For a function whose work nobody does: it never answers success.
uint32_t not_built(const char* function = __builtin_FUNCTION());

// The logs say what a client asks for, and of which call or account: its first number. What else it gives may be
// secret.
void log_request(const char* function, uint32_t number);

template <typename First, typename... Others>
uint32_t first_number(const First& first, const Others&...) {
    if constexpr (std::is_same_v<First, uint32_t>) return first;
    return 0;
}
inline uint32_t first_number() { return 0; }

// One function and what it was given.
template <auto act>
struct Errand;

template <typename Result, typename... Parameters, Result (*act)(Parameters...)>
struct Errand<act> {
    explicit Errand(typename Copy<Parameters>::Given... given) : arguments(given...) {}

    bool is_complete() const {
        return std::apply([](const auto&... argument) { return (argument.is_there() && ...); }, arguments);
    }
    void run() {
        std::apply(
            [this](auto&... argument) {
                if constexpr (std::is_void_v<Result>)
                    act(argument.get()...);
                else
                    result = static_cast<uint32_t>(act(argument.get()...));
            },
            arguments);
    }
    void hand_back(typename Copy<Parameters>::Given... given) const {
        std::apply([&](const auto&... argument) { (argument.hand_back(given), ...); }, arguments);
    }

    std::tuple<Copy<Parameters>...> arguments;
    uint32_t result = 0;
};

template <auto act, int limit>
struct Run;

template <typename Result, typename... Parameters, Result (*act)(Parameters...), int limit>
struct Run<act, limit> {
    uint32_t operator()(typename Copy<Parameters>::Given... given, const char* function = __builtin_FUNCTION()) const {
        log_request(function, first_number(given...));
        const auto errand = std::make_shared<Errand<act>>(given...);
        if (!errand->is_complete()) return refuse_missing_argument(function);
        if (const uint32_t failed =
                do_and_wait([errand] { errand->run(); }, std::chrono::milliseconds(limit), function))
            return failed;
        errand->hand_back(given...);
        return errand->result;
    }
};

template <auto act>
struct RunLater;

template <typename Result, typename... Parameters, Result (*act)(Parameters...)>
struct RunLater<act> {
    uint32_t operator()(typename Copy<Parameters>::Given... given, const char* function = __builtin_FUNCTION()) const {
        log_request(function, first_number(given...));
        const auto errand = std::make_shared<Errand<act>>(given...);
        if (!errand->is_complete()) return refuse_missing_argument(function);
        return do_later([errand] { errand->run(); }, function);
    }
};

// Waits for the function's result; what it writes through pointers comes back too.
template <auto act, int milliseconds = usual_time.count()>
constexpr Run<act, milliseconds> run{};

// Doesn't wait: the client hears by an event how it went.
template <auto act>
constexpr RunLater<act> run_later{};

}  // namespace zan
