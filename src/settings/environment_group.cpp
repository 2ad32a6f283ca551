// The network and the product: what a phone is and where it stands.

#include "network/network_changes.h"
#include "platform/sip/sip_api.h"
#include "settings/groups.h"
#include "settings/rows.h"

namespace zan {

namespace {

using Environment = PhoneEnvironment;

// Describes three small groups by tables alone: the product, its network addresses and its
// location. Most rows store a value in PhoneEnvironment, MediaSettings or LocationSettings; a new
// user agent also goes to SIP, and a new network address is handed to on_network_changed.
constexpr SettingRow environment_rows[] = {
    setting<&Environment::solution>(CALL_D_CFG_ENV_SOLUTION),
    setting<&Environment::disaster_recovery_mode>(CALL_D_CFG_ENV_DISASTER_RECOVERY_MODE),
    setting<&Environment::product_type>(CALL_D_CFG_ENV_PRODUCT_TYPE),
    setting<&Environment::user_agent, trying<sip::set_user_agent>>(CALL_D_CFG_ENV_USEAGENT),
    setting<&Environment::deregistering_closes_tls>(CALL_D_CFG_ENV_FORCE_DEREG_DISCONNCENT_TLS),
};

// The network address is an event rather than a kept setting, hence no field and no reading. The
// addresses for sound and video are stored with the media settings, although their ids belong to
// this group.
constexpr SettingRow network_rows[] = {
    write_only(applied_only<CALL_S_CFG_NET_ADDRESS, on_network_changed>(CALL_D_CFG_NET_NETADDRESS)),
    setting<&MediaSettings::audio_address>(CALL_D_CFG_AUDIO_NETADDRESS),
    setting<&MediaSettings::video_address>(CALL_D_CFG_VDIEO_NETADDRESS),
};

constexpr SettingRow location_rows[] = {
    setting<&LocationSettings::enabled>(CALL_D_CFG_LBS_ENABLE),
    setting<&LocationSettings::chassis_id>(CALL_D_CFG_LBS_CHASSISID),
    setting<&LocationSettings::port_id>(CALL_D_CFG_LBS_PORTID),
    only_kept(setting<&LocationSettings::system_name>(CALL_D_CFG_LBS_SYSTEM_NAME)),
};

}  // namespace

constinit const SettingGroup environment_group = group_of_rows<1, environment_rows, CALL_E_ERR_PARAM_ERROR>();
constinit const SettingGroup network_group = group_of_rows<3, network_rows, CALL_E_ERR_CONFIG_ERROR>();
// The numbers are the first bytes of the ids: 23 stands for 0x17.
constinit const SettingGroup location_group = group_of_rows<23, location_rows, CALL_E_ERR_PARAM_ERROR>();

}  // namespace zan
