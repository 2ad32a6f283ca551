// What a call may send and how.

#include <algorithm>

#include "config/config_readers.h"
#include "config/read.h"

namespace zan::config {

// Points into the account's settings; null when it has none, which the readers below turn into a
// value of their own.
const MediaSettings* media_settings_of(uint32_t account) {
    const UserSettings* settings = user_settings(account);
    return settings ? &settings->media : nullptr;
}

const BfcpSettings* bfcp_settings_of(uint32_t account) {
    const UserSettings* settings = user_settings(account);
    return settings ? &settings->bfcp : nullptr;
}

uint32_t srtp_mode(uint32_t account) { return media_setting<&MediaSettings::srtp_mode>(account); }

uint32_t sip_dscp(uint32_t account) {
    const MediaSettings* media = media_settings_of(account);
    // 0 can mean no settings, DSCP switched off, or a stored 0; a value kept in dscp_sip doesn't
    // count while the switch is off.
    return media && media->dscp_enabled ? media->dscp_sip : 0;
}

uint32_t video_preview_type(uint32_t account) { return media_setting<&MediaSettings::preview_type>(account); }

bool bfcp_enabled(uint32_t account) {
    const BfcpSettings* bfcp = bfcp_settings_of(account);
    return bfcp && bfcp->enabled;
}

// Either address may be null when the caller doesn't need that value. Without settings neither is
// written, so callers have to set their defaults first.
void get_bfcp_tls(uint32_t account, uint32_t* transport, uint32_t* tls_mode) {
    const BfcpSettings* bfcp = bfcp_settings_of(account);
    if (!bfcp) return;
    if (transport) *transport = bfcp->parameters.trans_type;
    if (tls_mode) *tls_mode = bfcp->tls.bfcp_tls_ctrl_mode;
}

uint32_t mos_threshold(uint32_t account) { return media_setting<&MediaSettings::mos_threshold>(account, 3600); }

uint32_t mos_notice_type(uint32_t account) { return media_setting<&MediaSettings::mos_notify_type>(account, 1); }

std::optional<std::chrono::seconds> time_to_judge_sound(uint32_t account) {
    const MediaSettings* media = media_settings_of(account);
    // Empty means that there is nothing to judge, which differs from a time of 0 seconds.
    if (!media || !media->mos_send_info) return {};
    // Ten seconds at most: a mos_time of 5 stays 5, and 30 becomes 10.
    return std::chrono::seconds(std::min(media->mos_time, 10U));
}

}  // namespace zan::config
