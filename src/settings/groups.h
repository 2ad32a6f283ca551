// The groups of settings: the first byte of a setting's id names its group.
#pragma once

#include "config/store.h"

namespace zan {

extern const SettingGroup environment_group, server_group, network_group, service_right_group, service_parameter_group,
    dscp_group, sip_group, h323_group, content_type_group, account_group, call_group, conference_group, sdp_group,
    media_group, audio_group, video_group, data_group, bfcp_group, paging_group, log_group, login_group,
    voice_quality_group, location_group;

}  // namespace zan
