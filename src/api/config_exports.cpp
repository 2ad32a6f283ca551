// Settings by their id: checked here, kept by the service.

#include "api/request_frame.h"
#include "common/log.h"
#include "config/store.h"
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

bool is_valid(const SettingItem& item, uint32_t id, const void* value) {
    switch (item.kind()) {
        case SettingKind::number:
        case SettingKind::toggle: {
            const uint32_t number = number_at(value);
            const bool valid =
                item.kind() == SettingKind::toggle ? number <= 1 : number >= item.lowest && number <= item.highest;
            if (valid)
                LOG_INFO("SetConfig %s(0x%08x) value is %u.", item.name, id, number);
            else
                LOG_ERROR("config %s(0x%08x) int value invalid (%u)[%u,%u].", item.name, id, number, item.lowest,
                          item.highest);
            return valid;
        }
        case SettingKind::text: {
            const char* text = static_cast<const char*>(value);
            const size_t size = strnlen(text, item.highest) + 1;
            const bool valid = size >= item.lowest && size <= item.highest;
            if (!valid)
                LOG_ERROR("config %s(0x%08x) string value invalid length(%zu)[%u,%u).", item.name, id, size,
                          item.lowest, item.highest);
            else if (!is_secret(id))
                LOG_INFO("SetConfig %s(0x%08x) value is %s.", item.name, id, text);
            return valid;
        }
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
    const std::vector<std::byte> body = pack_setting(*item, value);
    if (body.empty()) return CALL_E_ERR_PARAM_ERROR;
    const auto send = is_asyn ? post : ask;
    return send(CALL_E_MSG_SET_CFG, {cfgid}, std::span(body), __func__);
}

uint32_t zan_call_set_cfg(uint32_t cfgid, const void* value) { return zan_call_set_cfg_ex(cfgid, value, false); }

uint32_t zan_call_set_cfg_asyn(uint32_t cfgid, const void* value) { return zan_call_set_cfg_ex(cfgid, value, true); }

uint32_t zan_call_get_cfg(uint32_t cfgid, void* value, uint32_t size) {
    if (!value) {
        LOG_ERROR("Invalid param, val NULL !");
        return CALL_E_ERR_PARAM_ERROR;
    }
    const Answer answer = request(CALL_E_MSG_GET_CFG, {cfgid, size});
    if (!answer.came()) return answer.call_result();
    if (answer.data().size() != size) {
        LOG_ERROR("size != pstCallMprocMsg->stMsgBody.ulBodySize, size:%u, ulBodySize:%zu", size, answer.data().size());
        return answer.result != 0 ? answer.result : uint32_t{CALL_E_ERR_CONFIG_ERROR};
    }
    std::ranges::copy(answer.data(), static_cast<std::byte*>(value));
    return answer.result;
}
