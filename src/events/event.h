// Telling the client: a row says what travels with an event, and one call sends it.
//
//     inline constexpr Event<CallId, Result> call_end_failed{CALL_E_EVT_CALL_ENDCALL_FAILED};
//     tell(events::call_end_failed, call.id, error);
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string_view>
#include <tuple>
#include <type_traits>

#include "common/bytes_of.h"
#include "common/result.h"
#include "zan_call/event_ids.h"
#include "zan_call/event_records.h"

namespace zan {

// What a number says. At most three of them come first, in the order in which the client receives them.
namespace events {
using AccountId = uint32_t;
using CallId = uint32_t;
using ConferenceId = uint32_t;
using Count = uint32_t;
using Flag = bool;
using Kind = uint32_t;
using Result = uint32_t;
using Value = uint32_t;
}  // namespace events

// After the numbers a record may follow, a list of records (std::span), or a text. Without its list or text an event is
// refused.
template <typename... Facts>
struct Event {
    uint32_t id;
    uint32_t part = 0;  // of the client
};

template <typename Fact>
using Given = std::conditional_t<std::is_class_v<Fact>, const Fact&, Fact>;

// As it travels.
struct EventMessage {
    uint32_t id;
    uint32_t part;
    std::array<uint32_t, 3> numbers{};
    size_t count = 0;
    std::span<const std::byte> data{};
    bool is_complete = true;

    void add(uint32_t number) { numbers[count++] = number; }
    void add(bool flag) { add(uint32_t{flag}); }
    void add(std::span<const std::byte> bytes) { data = bytes; }
    void add(const char* text) {
        is_complete = text != nullptr;
        if (text) data = bytes_of_text(text);
    }
    template <typename Record>
    void add(std::span<const Record> list) {
        is_complete = list.data() != nullptr;
        data = std::as_bytes(list);
    }
    template <typename Record>
    void add(const Record& record) {
        static_assert(std::is_trivially_copyable_v<Record>);
        data = bytes_of(record);
    }
};
Result post(const EventMessage& message);
Result post_only(std::string_view client, const EventMessage& message);
void post_everybody(const EventMessage& message);

template <typename... Facts>
EventMessage message_of(Event<Facts...> event, Given<Facts>... facts) {
    static_assert((std::is_integral_v<Facts> + ... + 0) <= 3);
    EventMessage message{event.id, event.part};
    (message.add(facts), ...);
    return message;
}

// Tells the client that calls are shown to. Never waits. What can't be sent has its line in the log.
template <typename... Facts>
void tell(Event<Facts...> event, Given<Facts>... facts) {
    std::ignore = post(message_of(event, facts...));
}

// For whoever goes another way when the client can't be told. 0: it is on its way.
template <typename... Facts>
Result try_to_tell(Event<Facts...> event, Given<Facts>... facts) {
    return post(message_of(event, facts...));
}

// Tells a client by its name.
template <typename... Facts>
void tell_only(std::string_view client, Event<Facts...> event, Given<Facts>... facts) {
    std::ignore = post_only(client, message_of(event, facts...));
}

// Tells every client that has registered.
template <typename... Facts>
void tell_everybody(Event<Facts...> event, Given<Facts>... facts) {
    post_everybody(message_of(event, facts...));
}

}  // namespace zan
