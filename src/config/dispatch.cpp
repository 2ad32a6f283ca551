// From an id to the group that keeps it, past whoever hooked it.

#include <algorithm>
#include <cstring>
#include <vector>

#include "common/log.h"
#include "common/protocol.h"
#include "config/config_readers.h"
#include "config/hooks.h"
#include "config/store.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

struct Hook {
    Protocol protocol;
    uint32_t id;
    config::ConfigHook run;
};

std::vector<Hook> hooks;

Hook* find_hook(uint32_t id) {
    const auto found = std::ranges::find(hooks, id, &Hook::id);
    return found == hooks.end() ? nullptr : &*found;
}

const SettingGroup* group_of(uint32_t id) {
    const auto found = std::ranges::find(setting_groups, id >> 24, &SettingGroup::number);
    return found == setting_groups.end() ? nullptr : &*found;
}

}  // namespace

Result config::set(uint32_t id, const void* value) {
    const Hook* hook = find_hook(id);
    if (!hook) return save(id, value);
    if (const SettingGroup* group = group_of(id); value && group && group->judge)
        if (const Result refused = group->judge(id, value)) return refused;
    // The hook may remove itself while it runs.
    return Hook(*hook).run(id, value, hook->protocol);
}

Result config::save(uint32_t id, const void* value) {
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
    std::memset(value, 0, size);
    const SettingGroup* group = group_of(id);
    if (!group || !group->get) {
        LOG_ERROR("Unkonw cfgID, cfgID:0x%x", id);
        return CALL_E_ERR_PARAM_ERROR;
    }
    return group->get(id, {value, size});
}

Result config::add_hook(Protocol protocol, uint32_t id, ConfigHook run) {
    if (!run) {
        LOG_ERROR("Config handle function pointer null!");
        return 1;
    }
    if (protocol > Protocol::h323) {
        LOG_ERROR("invalid param, call protocol:%u", as_number(protocol));
        return CALL_E_ERR_PARAM_ERROR;
    }
    if (Hook* hook = find_hook(id))
        *hook = {protocol, id, run};
    else
        hooks.push_back({protocol, id, run});
    return 0;
}

Result config::remove_hook(uint32_t id) {
    std::erase_if(hooks, [id](const Hook& hook) { return hook.id == id; });
    return 0;
}

bool is_hooked(uint32_t id) { return find_hook(id) != nullptr; }

void forget_hooks() { hooks.clear(); }

}  // namespace zan
