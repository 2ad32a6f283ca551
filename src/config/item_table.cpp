// The table of all settings: what an id is called, which kind of value it takes and what limits it.

#include <algorithm>
#include <cstring>

#include "config/store.h"
#include "zan_call/config_ids.h"

namespace zan {

namespace {

constexpr SettingItem items[] = {
#define ZAN_CONFIG_NUMBER(name, id, lowest, highest) {id, lowest, highest, 0, #name},
#define ZAN_CONFIG_SWITCH(name, id, highest) {id, 0, highest, 0, #name},
#define ZAN_CONFIG_TEXT(name, id, longest) {id, 0, longest, 0, #name},
#define ZAN_CONFIG_RECORD(name, id, type) {id, 0, 0, sizeof(type), #name},
#define ZAN_CONFIG_POINTER(name, id) {id, 0, 0, sizeof(void*), #name},
#include "zan_call/detail/config_items.def"
};

constexpr const char* right_names[] = {
#define ZAN_SERVICE_RIGHT(name) "CALL_D_CFG_SERVRIGHT_TYPE(CALL_E_SERVICE_RIGHT_TYPE_" #name ")",
#include "zan_call/detail/service_rights.def"
};

constexpr uint32_t account_byte = 0xFF;

bool is_right(uint32_t id) { return id >> 24 == CALL_D_CFG_SERVRIGHT_FIRST >> 24; }

}  // namespace

std::span<const SettingItem> setting_items() { return items; }

const SettingItem* find_setting_item(uint32_t id) {
    // All rights of all accounts share one row.
    const uint32_t wanted = id & ~(is_right(id) ? 0xFFFFU : account_byte);
    const auto* found = std::ranges::find(items, wanted, &SettingItem::id);
    return found == std::end(items) ? nullptr : found;
}

const char* setting_name(uint32_t id) {
    const SettingItem* item = find_setting_item(id);
    if (!item) return "unknown_cfg";
    return is_right(id) ? right_names[(id >> 8 & 0xFF) % std::size(right_names)] : item->name;
}

}  // namespace zan
