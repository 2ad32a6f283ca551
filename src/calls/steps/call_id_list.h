// The calls that an operation still has to hear of, each once, in the order they came.
#pragma once

#include <cstdint>
#include <span>

#include "common/result.h"

namespace zan {

struct CallIdList {
    static constexpr uint32_t capacity = 24;  // max_call_count

    uint32_t ids[capacity];
    uint32_t count = 0;

    CallIdList();
    std::span<const uint32_t> calls() const { return {ids, count}; }
    bool empty() const { return count == 0; }
};

bool contains_call(const CallIdList* list, uint32_t call_id, uint32_t* index = nullptr);  // 1: it is there
Result add_call(CallIdList* list, uint32_t call_id);
Result remove_call(CallIdList* list, uint32_t call_id);

}  // namespace zan
