// Groups that hear announcements: up to ten, shared by all SIP accounts.

#include "calls/media/announcements.h"
#include "settings/groups.h"
#include "settings/rows.h"

namespace zan {

namespace {

constexpr auto listen = [](auto) { follow_paging_groups(); };

constexpr SettingRow rows[] = {
    setting<&PagingSettings::enabled, listen>(CALL_D_CFG_PAGING_ENABLE),
    // The last byte of the id names the slot.
    {CALL_D_CFG_PAGING,
     [](uint32_t slot, const void* value) -> Result {
         CALL_S_CFG_PAGING& group = paging_settings()->groups[slot];
         const CALL_S_CFG_PAGING before = group;
         put(group, value);
         // A client may repeat what it was told of a server's group.
         const bool is_same = text_of(before.aszPagingIP) == text_of(group.aszPagingIP) && before.port == group.port;
         paging_settings()->named_by_server[slot] &= is_same ? group.ulAccountSet : 0;
         follow_paging_groups();
         return 0;
     },
     [](uint32_t slot, Buffer out) -> Result { return take(paging_settings()->groups[slot], out); }},
};

constexpr SettingGroup by_row = group_of_rows<19, rows, CALL_E_ERR_CONFIG_ERROR>();

bool has_slot(uint32_t slot) {
    const PagingSettings* paging = paging_settings();
    if (paging && slot < paging->groups.size()) return true;
    LOG_ERROR("Invalid param, ulPagingGrp:%u", slot);
    return false;
}

}  // namespace

constinit const SettingGroup paging_group = with_slots<by_row, has_slot>();

}  // namespace zan
