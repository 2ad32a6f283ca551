// What media lines say and how RTP behaves, whatever the codec.

#include "adapters/media/media_adapter.h"
#include "adapters/protocol/h323_operations.h"
#include "calls/windows/windows.h"
#include "config/install_tables.h"
#include "platform/sip/sip_api.h"
#include "settings/groups.h"
#include "settings/media_steps.h"
#include "settings/rows.h"

namespace zan {

namespace {

using Media = MediaSettings;

// The new record is completed in a local copy, because the stored one must still be there to
// supply what the client left out. Fields other than the frequency and the codec name are taken as
// they come, zeroes included.
Result keep_record_file(uint32_t account, const void* value) {
    Media* media = region<Media>(account);
    if (!media) return CALL_E_ERR_PARAM_ERROR;
    CALL_S_CFG_RECORD_FILE file;
    put(file, value);
    // A client that names no frequency or codec means the one it had.
    if (file.sample_freq == 0) file.sample_freq = media->record_file.sample_freq;
    if (file.codec_name[0] == 0) std::memcpy(file.codec_name, media->record_file.codec_name, sizeof(file.codec_name));
    media->record_file = file;
    return 0;
}

// The render type chooses which stored display changes: 0 the remote one, 1 the local one, 3 the
// data one. Type 2 has no place, so it is treated like 4 and above: logged, answered with 0, and
// neither stored nor shown.
Result show_window(uint32_t account, const void* value) {
    Media* media = region<Media>(account);
    if (!media) return CALL_E_ERR_PARAM_ERROR;
    CALL_S_CFG_WINDOW window;
    put(window, value);
    uint32_t* const displays[] = {&media->remote_display, &media->local_display, nullptr, &media->data_display};
    // The bound has to be tested first, or a large type would read past the table. The null test
    // then catches 2.
    if (window.render_type >= std::size(displays) || !displays[window.render_type]) {
        LOG_ERROR("unknown render:%u", window.render_type);
        return 0;
    }
    *displays[window.render_type] = window.display_type;
    // The mirror type is only passed on here. The store keeps just the display type.
    const call_s_video_render_info render{window.render_type, window.display_type, window.mirror_type};
    return set_rendering(0, &render);
}

// The zan:: is needed: inside the unnamed namespace the bare name finds only this wrapper, which
// hides the function it calls. The client's table is passed by reference, without the copying and
// tidying that put does for other records.
Result set_multislice_table(uint32_t account, const void* value) {
    return zan::set_multislice_table(account, *static_cast<const CALL_S_CFG_MULTISLICE_TABLE*>(value));
}

// A row that names no function is only stored, and its value is read when somebody needs it. A
// write_only row answers a read with success and leaves the buffer alone, while an unreadable one
// answers the group's error. An only_kept row is stored like the others, but setting it is logged
// as unused.
constexpr SettingRow sdp_rows[] = {
    setting<&Media::srtp_mki, sip::set_srtp_mki>(CALL_D_CFG_MEDIA_SRTPMKI),
    setting<&Media::srtp_mode, encrypt_media>(CALL_D_CFG_MEDIA_SRTP_MODE),
    only_kept(setting<&Media::merge_srtp_rtp>(CALL_D_CFG_MEDIA_MERGE_SRTP_RTP)),
    setting<&Media::sdp_origin>(CALL_D_CFG_MEDIA_SDP_OLINE_INFO),
    only_kept(setting<&Media::rtp_priority>(CALL_D_CFG_MEDIA_RTP_PRIORITY)),
    write_only(setting<&Media::crypto_suites, use_crypto_suites>(CALL_D_CFG_MEDIA_CRYPTOSUITE)),
    setting<&Media::sendonly_free>(CALL_D_CFG_MEDIA_SENDONLYFREE),
    setting<&Media::packet_mode>(CALL_D_CFG_MEDIA_USEPACKMODE),
    setting<&Media::drop_port_0_lines, sip::drop_unused_media_lines>(CALL_D_CFG_MEDIA_DEL_PORT0_LINE),
    setting<&Media::srtp_only_with_sips, sip::set_srtp_keys_only_over_tls>(CALL_D_CFG_MEDIA_ENABLE_SRTP_ONLY_SIPS),
    setting<&Media::srtp_key_changes>(CALL_D_CFG_MEDIA_ENABLE_SRTP_KEY_CHANGED),
    unreadable(setting<&Media::rtcp_fir>(CALL_D_CFG_MEDIA_SDP_ENABLE_RTCP_IDR_FIR)),
    unreadable(setting<&Media::rtcp_pli>(CALL_D_CFG_MEDIA_SDP_ENABLE_RTCP_IDR_PLI)),
};

// The record file borrows the reader of a usual row; the id 0 given there doesn't matter, because
// a reader never looks at it. The bandwidth limit lives in CallSettings, and trying drops the
// result of applying it. The multislice row is written by hand, so of_each_line has to mark it as
// belonging to an account. The bandwidth policy is stored in any case, but answers 1 while the
// account can't be set now.
constexpr SettingRow media_rows[] = {
    {CALL_D_CFG_MEDIA_RECORDFILE_INFO, keep_record_file, setting<&Media::record_file>(0).get},
    setting<&Media::loose_port_negotiation, engine::set_loose_ports>(CALL_D_CFG_MEDIA_LOOSE_PORT_NEGO),
    write_only({CALL_D_CFG_MEDIA_WND_PARAM, show_window, nullptr}),
    write_only(setting<&Media::preview_type>(CALL_D_CFG_VIDEOSESSION_PREVIEWTYPE)),
    write_only(only_kept(setting<&Media::sporadic_antipacket>(CALL_D_CFG_MEDIA_SPORADIC_ANTIPKT))),
    write_only(setting<&Media::force_idr, engine::set_forced_key_frames>(CALL_D_CFG_MEDIA_FORCE_IDR_INFO)),
    write_only(setting<&CallSettings::sdp_ct, trying<signalling::set_max_bandwidth>>(CALL_D_CFG_MEDIA_SDP_CT)),
    without_effect(CALL_D_CFG_MEDIA_IFRAME_METHOD),
    without_effect(CALL_D_CFG_MEDIA_FLUID_CONTROL),
    only_kept(setting<&Media::sec_close_time>(CALL_D_CFG_MEDIA_SEC_CLOSETIME)),
    only_kept(setting<&Media::tip>(CALL_D_CFG_MEDIA_TIP_PARAM)),
    only_kept(setting<&Media::rtp_bandwidth_limit_mode>(CALL_D_CFG_MEDIA_RTP_BW_LIMIT_MODE)),
    setting<&Media::video_mtu, engine::set_video_mtu>(CALL_D_CFG_MEDIA_VIDEO_MTU),
    of_each_line(unreadable({CALL_D_CFG_MEDIA_MULTISLICE_PARAM_TABLE, set_multislice_table, nullptr})),
    unreadable(without_effect(CALL_D_CFG_MEDIA_MULTISLICE_MODE)),
    unreadable(setting<&Media::loose_ip_negotiation, engine::set_loose_addresses>(CALL_D_CFG_MEDIA_LOOSE_IP_NEGO)),
    unreadable(setting<&Media::bandwidth_policy, in_own_call<nothing_at_once>>(CALL_D_CFG_MEDIA_BW_CALC_POLICY)),
    unreadable(setting<&Media::screen_size>(CALL_D_CFG_MEDIA_SCREEN_SIZE)),
    only_kept(setting<&Media::rtp_redirect_interval>(CALL_D_CFG_MEDIA_RTPREDIRECT_INTERVAL)),
    setting<&Media::aux_cif>(CALL_D_CFG_MEDIA_AUXCIF_SWITCH),
    setting<&Media::rtp_keepalive_interval, engine::set_rtp_keep_alive_interval>(
        CALL_D_CFG_MEDIA_RTP_KEEPALIVE_INTERVAL),
    only_kept(setting<&Media::channels_update_dynamically>(CALL_D_CFG_MEDIA_CHAN_UPDATE_DYNAMIC)),
};

}  // namespace

// The last byte of an incoming id is passed to the row as the account: an id that ends in 0x02
// reaches show_window with account 2.
constinit const SettingGroup sdp_group = group_of_rows<13, sdp_rows, CALL_E_ERR_CONFIG_ERROR>();
constinit const SettingGroup media_group = group_of_rows<14, media_rows, CALL_E_ERR_CONFIG_ERROR>();

}  // namespace zan
