/*
 * Finds the name of a message in two tables filled at compile time from the .def lists, one for
 * small ids and one for the adapter's. Ids without a name get a text made of their parts.
 */
#include "messages/message_names.h"

#include <array>
#include <cstdio>

#include "zan_call/event_ids.h"

namespace {

constexpr uint32_t first_adapter_message = 0x10100000;

constexpr auto call_names = [] {
    std::array<const char*, CALL_E_MSG_BUTT + 1> names{};
#define ZAN_MESSAGE(id, name) names[id] = #name;
#include "zan_call/detail/events.def"
#include "zan_call/detail/requests.def"
#undef ZAN_MESSAGE
    return names;
}();

constexpr auto adapter_names = [] {
    std::array<const char*, 17> names{};
#define ZAN_MESSAGE(id, name) names[id - first_adapter_message] = #name;
#include "zan_call/detail/adapter_messages.def"
#undef ZAN_MESSAGE
    return names;
}();

}  // namespace

const char* CALLMPROC_MSG_GetString(uint32_t id) {
    const char* name = nullptr;
    if (id < call_names.size()) name = call_names[id];
    // A smaller id wraps round to a huge index and fails the test.
    if (id - first_adapter_message < adapter_names.size()) name = adapter_names[id - first_adapter_message];
    if (name) return name;
    thread_local char text[100];
    // 0x10100020 gives mod=16, sub-mod=4096, No.=32.
    std::snprintf(text, sizeof text, "<unknown_msg>: mod=%u, sub-mod=%u, No.=%u", id >> 24, (id >> 8) & 0xFFFF,
                  id & 0xFF);
    return text;
}

uint32_t CALLMPROC_MSG_Init() { return 0; }
