// Who hears announcements.

#include <algorithm>

#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/store.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

template <typename Matches>
const CALL_S_CFG_PAGING* find_group(uint32_t* slot, Matches matches) {
    const PagingSettings* paging = paging_settings();
    if (!paging || !slot) return nullptr;
    const auto found = std::ranges::find_if(paging->groups, matches);
    if (found == paging->groups.end()) return nullptr;
    *slot = static_cast<uint32_t>(found - paging->groups.begin());
    return &*found;
}

}  // namespace

uint32_t CallConfigGetPagingEnable() {
    const PagingSettings* paging = paging_settings();
    return paging ? paging->enabled : 0;
}

const CALL_S_CFG_PAGING* CallConfigGetPagingGrpByID(uint32_t slot) {
    const PagingSettings* paging = paging_settings();
    return paging && slot < paging->groups.size() ? &paging->groups[slot] : nullptr;
}

const CALL_S_CFG_PAGING* CallConfigGetPagingGrpByIP(const char* address, uint32_t port, uint32_t* slot) {
    return find_group(slot, [&](const CALL_S_CFG_PAGING& group) {
        return address && text_of(group.aszPagingIP) == address && group.port == port;
    });
}

const CALL_S_CFG_PAGING* CallConfigGetPagingGrpByNumber(const char* number, uint32_t* slot) {
    return find_group(
        slot, [&](const CALL_S_CFG_PAGING& group) { return number && text_of(group.aszGroupNumber) == number; });
}

uint32_t CallConfigGetAccountPaging(uint32_t account, uint32_t* groups) {
    const PagingSettings* paging = paging_settings();
    if (!paging || !groups || account >= account_count) {
        LOG_ERROR("over flow sipaccountid[%u]", account);
        return CALL_E_ERR_PARAM_ERROR;
    }
    for (uint32_t slot = 0; slot < paging->groups.size(); ++slot)
        if (paging->groups[slot].aszPagingIP[0] && paging->groups[slot].ulAccountSet >> account & 1)
            *groups |= 1U << slot;
    return 0;
}

}  // namespace zan
