// Whether a client hears how well its calls sound.

#include "calls/media/engine.h"
#include "settings/groups.h"
#include "settings/rows.h"

namespace zan {

namespace {

using Media = MediaSettings;

// Lists the settings for reports on call quality: switch and interval belong to the call settings,
// the rest to the media region, and of these the MOS time and the QoS record are also handed to
// set_mos_time and set_qos_settings for the account concerned.
constexpr SettingRow rows[] = {
    only_kept(setting<&CallSettings::vqm_enabled>(CALL_D_CFG_CALL_VQM_ENABLE)),
    only_kept(setting<&CallSettings::vqm_interval>(CALL_D_CFG_CALL_VQM_INTERVAL)),
    setting<&Media::mos_time, for_account<set_mos_time>>(CALL_D_CFG_MEDIA_MOS_TIME),
    setting<&Media::mos_threshold>(CALL_D_CFG_MEDIA_MOS_THRESHOLD),
    setting<&Media::mos_send_info>(CALL_D_CFG_MEDIA_MOS_SENDINFOSWITCH),
    write_only(setting<&Media::qos, for_account<set_qos_settings>>(CALL_D_CFG_MEDIA_SETQOS_INFO)),
    setting<&Media::mos_notify_type>(CALL_D_CFG_MEDIA_MOS_NTFTYPE),
};

}  // namespace

constinit const SettingGroup voice_quality_group = group_of_rows<22, rows, CALL_E_ERR_CONFIG_ERROR>();

}  // namespace zan
