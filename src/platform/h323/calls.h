// A call as the H.323 stack has it: its connection is the stack's number, its id that of call control.
#pragma once

#include <cstdint>
#include <optional>
#include <utility>

#include "common/result.h"
#include "platform/call_thread/call_thread.h"
#include "platform/signalling/signalling_records.h"

namespace zan::h323 {

constexpr Result no_call = 1;

enum class CallState { prepared, calling, offered, talking };

// Changes under way. H.323 has no question for a picture: who wants one declares that he can see it, and the far end's
// user answers when his side declares the same.
enum class Change { none, own, adds_picture, waits_for_picture, answers_far_end };

struct Call {
    uint32_t id = 0;
    uint32_t connection = 0;
    CallState state = CallState::prepared;
    Change change = Change::none;
    bool far_end_has_picture = false;
    bool both_have_picture = false;
    std::optional<CallChange> waiting_wish;  // of the far end, which asked while another change was under way
    call_thread::Timer patience{};
};

Call& new_call(uint32_t connection, uint32_t id, CallState state);
Call* find_connection(uint32_t connection);  // null: there is none (any more)
Call* find_call(uint32_t id);
void forget_call(uint32_t connection);
void forget_calls();

// Asks the stack for what gives the call a new `fact`. It may tell what came of it, even the end of the call, before it
// answers.
template <typename Fact, typename Ask>
Result ask_for(Call& call, Fact Call::* fact, Fact wanted, const Ask& ask) {
    const uint32_t connection = call.connection;
    const Fact before = std::exchange(call.*fact, wanted);
    const Result error = ask();
    if (Call* still_there = error ? find_connection(connection) : nullptr) still_there->*fact = before;
    return error;
}

}  // namespace zan::h323
