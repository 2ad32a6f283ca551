// Settings by their id: checked here, kept by the service.

#include <algorithm>
#include <cstring>

#include "common/log.h"
#include "config/config_readers.h"
#include "config/store.h"
#include "service/client_work.h"
#include "service/service_life.h"
#include "zan_call/config.h"

using namespace zan;

namespace {

// Passwords, keys, and where keys lie
constexpr uint32_t never_logged[] = {
    CALL_D_CFG_SIP_TLS_SERVER_KEYFILEPSW,  CALL_D_CFG_SIP_TLS_ROOTCERTPATH, CALL_D_CFG_SIP_TLS_SERVERCERTPATH,
    CALL_D_CFG_SIP_TLS_SERVER_KEYCERTPATH, CALL_D_CFG_ACCOUNT_CONFPWD,      CALL_D_CFG_LOGIN_PREACCCOUNT,
    CALL_D_CFG_LOGIN_PREPASSWORD,          CALL_D_CFG_MEDIA_CRYPTOSUITE,
};

bool is_secret(uint32_t id) { return std::ranges::count(never_logged, id & 0xFFFFFF00) > 0; }

uint32_t number_at(const void* value) {
    uint32_t number;
    std::memcpy(&number, value, sizeof number);
    return number;
}

bool is_valid_number(const SettingItem& item, uint32_t id, uint32_t number) {
    const bool valid =
        item.kind() == SettingKind::toggle ? number <= 1 : number >= item.lowest && number <= item.highest;
    if (valid)
        LOG_INFO("SetConfig %s(0x%08x) value is %u.", item.name, id, number);
    else
        LOG_ERROR("config %s(0x%08x) int value invalid (%u)[%u,%u].", item.name, id, number, item.lowest, item.highest);
    return valid;
}

bool is_valid_text(const SettingItem& item, uint32_t id, const char* text) {
    const size_t size = strnlen(text, item.highest) + 1;
    const bool valid = size >= item.lowest && size <= item.highest;
    if (!valid)
        LOG_ERROR("config %s(0x%08x) string value invalid length(%zu)[%u,%u).", item.name, id, size, item.lowest,
                  item.highest);
    else if (!is_secret(id))
        LOG_INFO("SetConfig %s(0x%08x) value is %s.", item.name, id, text);
    return valid;
}

bool is_valid(const SettingItem& item, uint32_t id, const void* value) {
    switch (item.kind()) {
        case SettingKind::number:
        case SettingKind::toggle:
            return is_valid_number(item, id, number_at(value));
        case SettingKind::text:
            return is_valid_text(item, id, static_cast<const char*>(value));
        case SettingKind::record:
        case SettingKind::pointer:
            LOG_INFO("SetConfig %s(0x%08x)", item.name, id);
            return true;
    }
    LOG_ERROR("SetConfig %s(0x%08x) id invalid type:%u.", item.name, id, static_cast<uint32_t>(item.kind()));
    return false;
}

}  // namespace

uint32_t zan_call_set_cfg_ex(uint32_t cfgid, const void* value, uint32_t is_asyn) {
    if (!value) {
        LOG_ERROR("Invalid param, val NULL !");
        return CALL_E_ERR_PARAM_ERROR;
    }
    if (!service_has_started()) {
        LOG_ERROR("check call init fail!");
        return CALL_E_ERR_SYSTEM_ERROR;
    }
    const SettingItem* item = find_setting_item(cfgid);
    if (!item) {
        LOG_ERROR("CFG ID TABLE Not Found id 0x%x.", cfgid);
        return CALL_E_ERR_PARAM_ERROR;
    }
    if (!is_valid(*item, cfgid, value)) return CALL_E_ERR_PARAM_ERROR;
    std::vector<std::byte> body = pack_setting(*item, value);
    if (body.empty()) return CALL_E_ERR_PARAM_ERROR;
    const uint32_t result = is_asyn ? run_later<set_packed_setting>(cfgid, body) : run<set_packed_setting>(cfgid, body);
    explicit_bzero(body.data(), body.size());  // a password, perhaps
    return result;
}

uint32_t zan_call_set_cfg(uint32_t cfgid, const void* value) { return zan_call_set_cfg_ex(cfgid, value, false); }

uint32_t zan_call_set_cfg_asyn(uint32_t cfgid, const void* value) { return zan_call_set_cfg_ex(cfgid, value, true); }

uint32_t zan_call_get_cfg(uint32_t cfgid, void* value, uint32_t size) {
    if (!value) {
        LOG_ERROR("Invalid param, val NULL !");
        return CALL_E_ERR_PARAM_ERROR;
    }
    constexpr uint32_t longest = 61380;
    if (size > longest) {
        LOG_ERROR("%u bytes are too many for an answer", size);
        return CALL_E_ERR_PARAM_ERROR;
    }
    struct Found {
        std::vector<std::byte> value;
        uint32_t result = 0;
    };
    const auto found = std::make_shared<Found>(std::vector<std::byte>(size));
    const uint32_t failed =
        do_and_wait([=] { found->result = config::get(cfgid, found->value.data(), found->value.size()); });
    if (failed != 0) return with_call_codes(failed);
    std::ranges::copy(found->value, static_cast<std::byte*>(value));
    if (size != 0) explicit_bzero(found->value.data(), size);
    return found->result;
}
