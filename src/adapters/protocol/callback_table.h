// The way up from the signalling stacks: one typed function for each thing they tell or ask.
#pragma once

#include <cstddef>

#include "adapters/protocol/adapter_records.h"
#include "common/log.h"
#include "platform/media/channel_record.h"

namespace zan {

struct PaCallbackTable {
#define ZAN_SLOT(number, name, parameters, when_empty) uint32_t(*name) parameters = nullptr;
#include "adapters/protocol/callback_slots.def"
#undef ZAN_SLOT
};

constexpr size_t callback_slot_count = 186;
static_assert(sizeof(PaCallbackTable) == callback_slot_count * sizeof(void (*)()));

// Filled once, before the stacks start; a second call replaces the whole table.
uint32_t PaRegCallbacks(const PaCallbackTable* table);
const PaCallbackTable& pa_callbacks();

template <auto Slot>
struct SlotFacts;
#define ZAN_SLOT(number, slot, parameters, answer)     \
    template <>                                        \
    struct SlotFacts<&PaCallbackTable::slot> {         \
        static constexpr const char* name = #slot;     \
        static constexpr uint32_t when_empty = answer; \
    };
#include "adapters/protocol/callback_slots.def"
#undef ZAN_SLOT

// Calls the function behind the slot. Without one the event is logged and lost.
template <auto Slot, typename... Arguments>
uint32_t raise(Arguments... arguments) {
    if (const auto listener = pa_callbacks().*Slot) return listener(arguments...);
    LOG_ERROR("function: [%s] not register", SlotFacts<Slot>::name);
    return SlotFacts<Slot>::when_empty;
}

}  // namespace zan
