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
    bool is_signed = false;
};
constexpr FromParameter param1(const char* key) { return {key, &CallEvent::param1}; }
constexpr FromParameter param2(const char* key) { return {key, &CallEvent::param2}; }
constexpr FromParameter signed_param2(const char* key) { return {key, &CallEvent::param2, true}; }

// Records that follow one another in the data. Without members each is a number.
struct RecordList {
    const char* key = nullptr;
    std::span<const Member> members = {};
    size_t size = 0;   // of one
    size_t begin = 0;  // of the first
    size_t most = SIZE_MAX;
    // Where their number stands, and its name.
    size_t count_at = 0;
    const char* count_key = nullptr;
};
template <typename Record>
constexpr RecordList list_of(const char* key, std::span<const Member> members = {}) {
    return {key, members, sizeof(Record)};
}

struct CallEventEntry {
    uint32_t event = 0;
    std::array<FromParameter, 3> parameters = {};
    std::span<const Member> record = {};  // of the data; some senders of an event have none
    const char* text = nullptr;           // the data is a text, and has this name
    RecordList list = {};
    void (*add)(Json::Value& param, const CallEvent& event) = nullptr;  // what no list can say ...
    std::span<const Parameter> added = {};                              // ... and its names
    void (*before)(const CallEvent& event) = nullptr;
    const char* description = nullptr;  // where clients know another text than the event's name
    const char* key = "param";
    bool is_sent = true;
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

// For an event that nobody sends: its number is all there is.
constexpr CallEventEntry as_text(CALL_E_EVT event, CallEventEntry shown = {}) {
    shown.event = event;
    shown.is_sent = false;
    return shown;
}
template <typename Record>
constexpr CallEventEntry as_text(CALL_E_EVT event, MembersOf<Record> record, CallEventEntry shown = {}) {
    shown.record = record.list;
    return as_text(event, shown);
}

Json::Value text_in(std::span<const std::byte> data);

// Each file of rows shows them here; json_notifications.cpp puts them together.
extern const std::span<const CallEventEntry> call_event_rows, login_event_rows, account_event_rows, media_event_rows,
    service_event_rows, linkage_event_rows, contact_event_rows, notice_event_rows, video_event_rows,
    conference_event_rows;

}  // namespace zan
