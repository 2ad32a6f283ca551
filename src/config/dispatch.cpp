// From an id to the group that keeps it.

#include <algorithm>
#include <cstring>

#include "common/log.h"
#include "config/config_readers.h"
#include "config/store.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// The top byte of an id is the number of its group: 0x12000034 would belong to group 0x12. Null
// when no group has that number.
const SettingGroup* group_of(uint32_t id) {
    const auto found = std::ranges::find(setting_groups, id >> 24, &SettingGroup::number);
    return found == setting_groups.end() ? nullptr : &*found;
}

}  // namespace

Result config::set(uint32_t id, const void* value) {
    if (!value) {
        LOG_ERROR("Val is NULL PTR");
        return CALL_E_ERR_PARAM_ERROR;
    }
    const SettingGroup* group = group_of(id);
    if (!group) {
        LOG_ERROR("Unkonw cfgID, cfgID:0x%x", id);
        return CALL_E_ERR_PARAM_ERROR;
    }
    return group->set(id, value);
}

Result config::get(uint32_t id, void* value, uint32_t size) {
    if (!value) {
        LOG_ERROR("Invalid param, Val NULL !");
        return CALL_E_ERR_PARAM_ERROR;
    }
    // Cleared before the group is looked up, so the caller finds zeroes even after an unknown id.
    // The buffer must really hold size bytes.
    std::memset(value, 0, size);
    const SettingGroup* group = group_of(id);
    // A group may have no get; reading from it is answered like an unknown id.
    if (!group || !group->get) {
        LOG_ERROR("Unkonw cfgID, cfgID:0x%x", id);
        return CALL_E_ERR_PARAM_ERROR;
    }
    return group->get(id, {value, size});
}

}  // namespace zan
