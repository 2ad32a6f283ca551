// The calls that a service still has to hear of, each once, in the order they came.
#pragma once

#include <cstdint>
#include <span>

namespace zan {

struct CallIDList {
    static constexpr uint32_t capacity = 24;  // CALL_D_MAX_CALL_NUM

    uint32_t ids[capacity];
    uint32_t ulCnt = 0;

    CallIDList();
    std::span<const uint32_t> calls() const { return {ids, ulCnt}; }
    bool empty() const { return ulCnt == 0; }
};

uint32_t CallIDListExist(const CallIDList* list, uint32_t call_id, uint32_t* index = nullptr);  // 1: it is there
uint32_t CallIDListAdd(CallIDList* list, uint32_t call_id);
uint32_t CallIDListRemove(CallIDList* list, uint32_t call_id);

}  // namespace zan
