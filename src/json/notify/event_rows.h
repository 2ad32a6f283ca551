// Most events are a few facts: where each member of "param" comes from.
#pragma once

#include <json/value.h>

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

#include "events/event.h"
#include "json/base/record_members.h"

namespace zan {

// One event. Its data is valid only while it is converted.
struct CallEvent {
    uint32_t id;
    uint32_t param1;
    uint32_t param2;
    std::span<const std::byte> data;
};

// The data as a record; null when there is less.
template <typename Record>
const Record* record_in(const CallEvent& event) {
    return event.data.size() < sizeof(Record) ? nullptr : reinterpret_cast<const Record*>(event.data.data());
}

struct FromParameter {
    const char* key = nullptr;
    uint32_t CallEvent::* value = nullptr;
};
constexpr FromParameter param1(const char* key) { return {key, &CallEvent::param1}; }
constexpr FromParameter param2(const char* key) { return {key, &CallEvent::param2}; }

struct CallEventEntry {
    uint32_t event = 0;
    std::array<FromParameter, 3> parameters = {};
    std::span<const Member> record = {};  // of the data; some senders of an event have none
    const char* text = nullptr;           // the key of data that is a text
    void (*add)(Json::Value& param, const CallEvent& event) = nullptr;  // what no list can say
    void (*before)(const CallEvent& event) = nullptr;
    const char* description = nullptr;  // where clients know another text than the event's name
    const char* key = "param";
};

// The members of one type of record.
template <typename Record>
struct MembersOf {
    std::span<const Member> list;
};

template <typename... Facts>
constexpr CallEventEntry as_text(const Event<Facts...>& event, CallEventEntry shown = {}) {
    shown.event = event.id;
    return shown;
}

// Only for an event that carries such a record.
template <typename Record, typename... Facts>
    requires(std::is_same_v<Record, Facts> || ...)
constexpr CallEventEntry as_text(const Event<Facts...>& event, MembersOf<Record> record, CallEventEntry shown = {}) {
    shown.event = event.id;
    shown.record = record.list;
    return shown;
}

// Each file of rows shows them here; zan_call_notify.cpp puts them together.
extern const std::span<const CallEventEntry> call_event_rows, login_event_rows, account_event_rows,
    conference_event_rows;

}  // namespace zan
