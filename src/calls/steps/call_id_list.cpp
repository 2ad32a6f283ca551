/*
 * Keeps call ids in an array of fixed capacity, without duplicates and in the order of their
 * arrival. Only the first count places are searched; those behind them hold 0xFFFFFFFF.
 */
#include "calls/steps/call_id_list.h"

#include <algorithm>

#include "common/log.h"
#include "zan_call/errors.h"

namespace zan {

CallIdList::CallIdList() { std::fill_n(ids, capacity, 0xFFFFFFFF); }

bool contains_call(const CallIdList* list, uint32_t call_id, uint32_t* index) {
    if (!list) return false;
    const auto calls = list->calls();
    const auto place = std::ranges::find(calls, call_id);
    if (place == calls.end()) return false;
    if (index) *index = static_cast<uint32_t>(place - calls.begin());
    return true;
}

Result add_call(CallIdList* list, uint32_t call_id) {
    if (!list) return CALL_E_ERR_PARAM_ERROR;
    if (contains_call(list, call_id)) return 0;
    // Looked at only after the search, so a call that is already listed succeeds even in a full
    // list.
    if (list->count == CallIdList::capacity) {
        LOG_ERROR("no room for call 0x%x", call_id);
        return CALL_E_ERR_ERROR;
    }
    list->ids[list->count++] = call_id;
    return 0;
}

Result remove_call(CallIdList* list, uint32_t call_id) {
    if (!list) return CALL_E_ERR_PARAM_ERROR;
    uint32_t index = 0;
    if (!contains_call(list, call_id, &index)) return CALL_E_ERR_ERROR;
    // Closes the gap and keeps the order: removing 7 from 5, 7, 9 leaves 5, 9 and a freed third
    // place.
    std::copy(list->ids + index + 1, list->ids + list->count, list->ids + index);
    list->ids[--list->count] = 0xFFFFFFFF;
    return 0;
}

}  // namespace zan
