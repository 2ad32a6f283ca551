// Events of a call also name its account, which nobody who sends them needs to know.
#pragma once

#include <concepts>

#include "events/event.h"

namespace zan {

// Call control answers. The first account for a call that is gone: its last events still go out.
uint32_t account_of(uint32_t call_id);

// The account is the second number. Where that is a fact of its own, the account stands in a record behind them.
template <typename Fact = void>
struct EventOfCall : Event<events::CallId, events::AccountId, Fact> {};
template <>
struct EventOfCall<void> : Event<events::CallId, events::AccountId> {};
template <std::integral Number>
struct EventOfCall<Number> : Event<events::CallId, Number, CALL_S_ACCOUNT_CALL> {};

template <typename Record>
    requires std::is_class_v<Record>
void tell(EventOfCall<Record> event, uint32_t call_id, const std::type_identity_t<Record>& record) {
    tell(event, call_id, account_of(call_id), record);
}
void tell(EventOfCall<> event, uint32_t call_id);
template <std::integral Number>
void tell(EventOfCall<Number> event, uint32_t call_id, std::type_identity_t<Number> fact) {
    tell(event, call_id, fact, {account_of(call_id), call_id});
}

// The call is in another state: all of it is told. The second number is always 1.
struct StateOfCall : Event<events::CallId, events::Count, CALL_S_CALL_INFO> {};

void tell(StateOfCall event, uint32_t call_id, const CALL_S_CALL_INFO& call);

}  // namespace zan
