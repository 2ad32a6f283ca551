// Who hears announcements.

#include <algorithm>

#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "config/store.h"
#include "zan_call/errors.h"

namespace zan::config {

// Without a store, paging counts as switched off.
bool paging_enabled() {
    const PagingSettings* paging = paging_settings();
    return paging ? paging->enabled : false;
}

// The pointer leads into the live settings and is good only while the store stands.
const CALL_S_CFG_PAGING* paging_group(uint32_t slot) {
    const PagingSettings* paging = paging_settings();
    return paging && slot < paging->groups.size() ? &paging->groups[slot] : nullptr;
}

// Sets bit n for each group n that has an address and whose account set holds this account's bit.
// Bits are only added, so the caller must zero the word first.
Result get_paging_groups(uint32_t account, uint32_t* groups) {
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

}  // namespace zan::config
