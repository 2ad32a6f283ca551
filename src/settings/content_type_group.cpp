// Which kinds of message bodies a client wants to see.

#include "settings/groups.h"
#include "settings/rows.h"

namespace zan {

namespace {

// The last byte of the id names the slot. With several users it is also the account.
Result set_content_type(uint32_t id, const void* value) {
    const uint32_t slot = id & 0xFF;
    UserSettings* settings = user_settings(slot);
    if (!settings || slot >= settings->call.content_types.size() ||
        (id & ~0xFFU) != CALL_D_CFG_SIPGLOBAL_CONTENT_TYPE) {
        LOG_ERROR("invalid cfgid 0x%x", id);
        return CALL_E_ERR_PARAM_ERROR;
    }
    put(settings->call.content_types[slot], value);
    return 0;
}

}  // namespace

constinit const SettingGroup content_type_group = {9, set_content_type, nullptr};

}  // namespace zan
