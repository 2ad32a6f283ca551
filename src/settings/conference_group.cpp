// Where conferences are held and who controls them.

#include "adapters/protocol/h323_operations.h"
#include "settings/groups.h"
#include "settings/rows.h"

namespace zan {

namespace {

using Conference = ConferenceSettings;

// The portal asks for these two by id, although no client sets them that way.
constexpr uint32_t uc_conference_mode = 0x0C010600;
constexpr uint32_t conference_list_http_mode = 0x0C010700;

constexpr size_t media_servers = 8;

// The last byte of the id names the slot.
struct MediaServer {
    static char (*of(uint32_t slot))[256] { return &conference_settings()->media_servers[slot]; }
};

Result use_app_agent(const char*) {
    conference_settings()->app_agent_port = 80;
    return 0;
}

constexpr SettingRow rows[] = {
    without_effect(CALL_D_CFG_CONF_ENABLE_INTERCONF),
    only_kept(setting<&Conference::video_bandwidth>(CALL_D_CFG_CONF_VIDEO_BANDWIDTH)),
    setting<&Conference::type>(CALL_D_CFG_CONF_TYPE),
    only_kept(row<MediaServer, nothing_at_once>(CALL_D_CFG_CONF_MS_ADDR)),
    setting<&Conference::app_agent_address, use_app_agent>(CALL_D_CFG_CONF_APPAGENT_ADDR),
    setting<&Conference::uc_mode>(uc_conference_mode),
    setting<&Conference::list_http_mode>(conference_list_http_mode),
    setting<&Conference::use_kobb_control>(CALL_D_CFG_CONF_USE_KOBB_CONFCTRL),
    applied_only<bool, trying<signalling::set_ztem900>>(CALL_D_CFG_CONF_ZTE_M900),
    setting<&Conference::shared_collaboration>(CALL_D_CFG_CONF_ENABLE_SHARED_COLLABORATIVE_CONF),
    setting<&Conference::data_conference_aux>(CALL_D_CFG_CONF_DATACONF_AUX_SWITCH),
};

constexpr SettingGroup by_row = group_of_rows<12, rows, CALL_E_ERR_PARAM_ERROR>();

bool has_slot(uint32_t slot) {
    if (conference_settings() && slot < media_servers) return true;
    LOG_ERROR("Invalid param, ulMsAddrIndex:%u", slot);
    return false;
}

}  // namespace

constinit const SettingGroup conference_group = with_slots<by_row, has_slot>();

}  // namespace zan
