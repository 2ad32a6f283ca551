// The calls that an operation still has to hear of, each once, in the order they came.
#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

namespace zan {

using CallIdList = std::vector<uint32_t>;

inline bool contains_call(const CallIdList& list, uint32_t call_id) {
    return std::ranges::find(list, call_id) != list.end();
}

inline void add_call(CallIdList& list, uint32_t call_id) {
    if (!contains_call(list, call_id)) list.push_back(call_id);
}

// Whether it was there.
inline bool remove_call(CallIdList& list, uint32_t call_id) { return std::erase(list, call_id) != 0; }

}  // namespace zan
