// How routers should treat our packets: one mark for each kind, and one switch for all.

#include "adapters/media/media_adapter.h"
#include "platform/sip/sip_api.h"
#include "settings/groups.h"
#include "settings/rows.h"

namespace zan {

namespace {

using Media = MediaSettings;

// Stores one packet mark for each kind of traffic and passes it to SIP or the engine, which tells
// main video (0) from the presentation (1). A mark goes out through when_enabled, which puts 0 in
// its place while the common switch is off.
Result mark_main_video(uint32_t mark) { return engine::set_video_dscp(mark, 0); }
Result mark_presentation(uint32_t mark) { return engine::set_video_dscp(mark, 1); }

// Switched off, packets carry no mark.
template <auto Apply>
constexpr auto when_enabled =
    [](uint32_t mark, uint32_t account) { return Apply(region<Media>(account)->dscp_enabled ? mark : 0); };

// Runs when the switch changes and reads it from the settings, so it must be stored by then. The
// stored marks aren't touched: an audio mark of 46 is sent as 0 when switched off and as 46 again
// when switched on. One failure doesn't keep the other marks from being sent.
Result mark_everything(uint32_t, uint32_t account) {
    const Media& media = *region<Media>(account);
    logged(when_enabled<sip::set_dscp>(media.dscp_sip, account));
    logged(when_enabled<engine::set_audio_dscp>(media.dscp_audio, account));
    logged(when_enabled<mark_main_video>(media.dscp_video, account));
    logged(when_enabled<mark_presentation>(media.dscp_data, account));
    when_enabled<sip::set_floor_dscp>(media.dscp_bfcp, account);
    return 0;
}

constexpr SettingRow rows[] = {
    setting<&Media::dscp_enabled, mark_everything>(CALL_D_CFG_DSCP_ENABLE),
    setting<&Media::dscp_audio, when_enabled<engine::set_audio_dscp>>(CALL_D_CFG_DSCP_AUDIO),
    setting<&Media::dscp_video, when_enabled<mark_main_video>>(CALL_D_CFG_DSCP_VIDEO),
    setting<&Media::dscp_sip, when_enabled<sip::set_dscp>>(CALL_D_CFG_DSCP_SIP),
    setting<&Media::dscp_data, when_enabled<mark_presentation>>(CALL_D_CFG_DSCP_DATA),
    setting<&Media::dscp_bfcp, when_enabled<sip::set_floor_dscp>>(CALL_D_CFG_DSCP_BFCP),
};

}  // namespace

constinit const SettingGroup dscp_group = group_of_rows<6, rows, CALL_E_ERR_PARAM_ERROR>();

}  // namespace zan
