#include "calls/steps/call_id_list.h"

#include <algorithm>

#include "common/log.h"
#include "zan_call/errors.h"

namespace zan {

CallIDList::CallIDList() { std::fill_n(ids, capacity, 0xFFFFFFFF); }

uint32_t CallIDListExist(const CallIDList* list, uint32_t call_id, uint32_t* index) {
    if (!list) return 0;
    const auto calls = list->calls();
    const auto place = std::ranges::find(calls, call_id);
    if (place == calls.end()) return 0;
    if (index) *index = static_cast<uint32_t>(place - calls.begin());
    return 1;
}

uint32_t CallIDListAdd(CallIDList* list, uint32_t call_id) {
    if (!list) return CALL_E_ERR_PARAM_ERROR;
    if (CallIDListExist(list, call_id)) return 0;
    if (list->ulCnt == CallIDList::capacity) {
        LOG_ERROR("no room for call 0x%x", call_id);
        return CALL_E_ERR_ERROR;
    }
    list->ids[list->ulCnt++] = call_id;
    return 0;
}

uint32_t CallIDListRemove(CallIDList* list, uint32_t call_id) {
    if (!list) return CALL_E_ERR_PARAM_ERROR;
    uint32_t index = 0;
    if (!CallIDListExist(list, call_id, &index)) return CALL_E_ERR_ERROR;
    std::copy(list->ids + index + 1, list->ids + list->ulCnt, list->ids + index);
    list->ids[--list->ulCnt] = 0xFFFFFFFF;
    return 0;
}

}  // namespace zan
