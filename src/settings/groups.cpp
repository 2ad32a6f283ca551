// All groups of settings, by the first byte of their ids.

#include "settings/groups.h"

#include <algorithm>

#include "settings/rows.h"

namespace zan {

// Gathers the groups into one list and finds a row within a group. The last byte of an id names an
// account or slot, so it is cleared before comparing: 0x0C010605 finds the row 0x0C010600. Without
// a match the result is nullptr.
const SettingRow* find_row(std::span<const SettingRow> rows, uint32_t id) {
    const auto found = std::ranges::find(rows, id & ~0xFFU, &SettingRow::id);
    return found == rows.end() ? nullptr : &*found;
}

namespace {

// These are copies of objects from other files, made at program start. The groups have to be
// constinit there, or a copy could be taken before its original is filled.
const SettingGroup groups[] = {
    environment_group, server_group,        network_group,  service_right_group, service_parameter_group,
    dscp_group,        sip_group,           h323_group,     content_type_group,  account_group,
    call_group,        conference_group,    sdp_group,      media_group,         audio_group,
    video_group,       data_group,          bfcp_group,     paging_group,        log_group,
    login_group,       voice_quality_group, location_group,
};

}  // namespace

const std::span<const SettingGroup> setting_groups = groups;

}  // namespace zan
