// The main video: its size, rate, codecs and what it does when packets are lost.

#include "adapters/media/media_adapter.h"
#include "settings/groups.h"
#include "settings/stream_rows.h"

namespace zan {

namespace {

using Media = MediaSettings;
using Video = VideoStreamSettings;

// Maps the ids of the main video's settings to rows that say where a value is kept and what is
// done with it at once. Rows made by video bind a member of the account's main video stream, those
// made by setting bind a member of the whole media region, and a few name a function of their own,
// such as take_ct_levels or set_svc. Engine functions that take a stream number get it from
// main_video. The finished table becomes video_group.
template <auto Member, auto Apply = nothing_at_once>
constexpr SettingRow video(uint32_t id) {
    return row<StreamField<&Media::video, Member>, Apply>(id);
}

// The engine's functions serve both streams: 0 is the main video.
template <auto Apply>
constexpr auto main_video = [](auto value) { return Apply(value, 0); };

// main_video turns a function of value and stream into one of the value alone, and that is what
// in_own_call gets. A row can therefore name set_video_ars itself, and set_video_ars(value, 0) is
// what runs in the end.
template <auto Apply>
constexpr auto in_own_main_video = in_own_call<main_video<Apply>>;

// The camera is looked up when the value is applied, so the rotation goes to the one that the
// account has chosen by then.
Result rotate_capture(uint32_t rotation, uint32_t account) {
    return engine::set_capture_rotation(0, config::chosen_devices(account).camera, rotation);
}

// Answers 1 for a table without rows, before a span is made over its pointer. Otherwise it logs
// the rows and answers 0; the account's region isn't touched.
Result take_ct_levels(uint32_t, const void* value) {
    const auto& table = *static_cast<const CALL_S_CFG_CT_LEVEL_TABLE*>(value);
    if (!table.ct_level_set || table.len == 0) {
        LOG_ERROR("param error in setCTLevelTable");
        return 1;
    }
    LOG_INFO("Mproc_SetCTLevelTable Len : %u", table.len);
    // The span covers len rows, so the client's array must hold that many until this call returns.
    for (const CALL_S_CFG_CT_LEVEL& row : std::span(table.ct_level_set, table.len))
        LOG_INFO("ct[%u], level[%u], MaxMBPS[%u], MaxFS[%u], MaxBR[%u]", row.ct, row.level, row.max_mbps, row.max_fs,
                 row.max_br);
    return 0;
}

// Payload type and level are judged one by one, and the other members are taken as they come. With
// payload type 97 and level 60, 97 is stored, the former level stays, and the result is still 0.
Result set_svc(uint32_t account, const void* value) {
    Media* media = region<Media>(account);
    if (!media) return CALL_E_ERR_PARAM_ERROR;
    CALL_S_CFG_SVC_CAP svc;
    // The value goes into a local record first, so the stored one still has its former parts to
    // fall back on and is replaced in one piece at the end.
    put(svc, value);
    // Parts out of range keep what they were.
    if (svc.pay_load < 96 || svc.pay_load > 127) svc.pay_load = media->svc.pay_load;
    if (svc.level < 10 || svc.level > 51) svc.level = media->svc.level;
    media->svc = svc;
    return 0;
}

// A few rows differ from their neighbours. The two bandwidth tables share set_speed_table and are
// told apart by 1U for down and 0U for up. The SVC record is written by set_svc but read by the
// getter of a plain setting row; that row's id of 0 doesn't matter, because nothing but its get is
// taken. The H264 payload type is found by the codec's name at compile time.
constexpr SettingRow rows[] = {
    video<&Video::level>(CALL_D_CFG_VIDEO_LEVEL),
    setting<&Media::default_image, in_own_call<engine::set_capture_file>>(CALL_D_CFG_VIDEO_DEFAULT_IMAGE),
    video<&Video::arq, in_own_call<nothing_at_once>>(CALL_D_CFG_VIDEO_ARQ),
    video<&Video::tactic, in_own_call<nothing_at_once>>(CALL_D_CFG_VIDEO_TACTIC),
    write_only({CALL_D_CFG_VIDEO_CODEC, set_picture_codecs<&Media::video>, nullptr}),
    video<&Video::error_correcting, in_own_call<nothing_at_once>>(CALL_D_CFG_VIDEO_ERRORCORRECTING),
    video<&Video::frame_size, in_own_call<nothing_at_once>>(CALL_D_CFG_VIDEO_FRAMESIZE),
    video<&Video::data_rate, in_own_call<nothing_at_once>>(CALL_D_CFG_VIDEO_DATARATE),
    only_kept(video<&Video::hd_accelerate, in_own_call<nothing_at_once>>(CALL_D_CFG_VIDEO_HDACCELERATE)),
    video<&Video::frame_rate, in_own_call<nothing_at_once>>(CALL_D_CFG_VIDEO_FRAMERATE),
    video<&Video::key_frame_interval, in_own_main_video<engine::set_video_key_frame_interval>>(
        CALL_D_CFG_VIDEO_KEYFRAMEINTERVAL),
    video<&Video::ars, in_own_main_video<engine::set_video_ars>>(CALL_D_CFG_VIDEO_ARS),
    setting<&Media::capture_rotation, in_own_call<rotate_capture>>(CALL_D_CFG_VIDEO_CAPTURE_ROTATION),
    checked<StreamField<&Media::video, &Video::port_range>, in_own_main_video<use_video_ports>, are_ports_for_media>(
        CALL_D_CFG_VIDEO_PORT_RANGE),
    video<&Video::loss_rate, in_own_main_video<engine::set_video_net_loss_rate>>(CALL_D_CFG_VIDEO_NETLOSSRATE),
    of_each_line(write_only({CALL_D_CFG_VIDEO_PARAM_TABLE, set_table<set_video_table, Stream::main_video>, nullptr})),
    setting<&Media::low_bandwidth_ability>(CALL_D_CFG_VIDEO_LOWBANDWIDTH_ABILITY),
    of_each_line(write_only(
        {CALL_D_CFG_VIDEO_H264_QUALITY_LEVEL, set_table<set_h264_quality_table, Stream::main_video>, nullptr})),
    unreadable(without_effect(CALL_D_CFG_VIDEO_H263_CAP)),
    without_effect(CALL_D_CFG_VIDEO_FOLLOW_FLASH),
    write_only(setting<&Media::policy_of_20_frames>(CALL_D_CFG_VIDEO_20_FRAME_POLICY)),
    video<&Video::clarity_fluency>(CALL_D_CFG_VIDEO_CLARITY_FLUENCY_ENABLE),
    only_kept(write_only({CALL_D_CFG_VIDEO_CT_LEVEL_TABLE, take_ct_levels, nullptr})),
    without_effect(CALL_D_CFG_VIDEO_CAP_ROTATE_CTRL_MODE),
    write_only(only_kept(video<&Video::sec_version, in_own_call<nothing_at_once>>(CALL_D_CFG_VIDEO_SEC_VERSION))),
    write_only(
        row<StreamCodecField<&Media::video, codec_named("H264").number, &CodecSetting::payload_type>, nothing_at_once>(
            CALL_D_CFG_VIDEO_H264_PT)),
    video<&Video::arq_latency, in_own_main_video<engine::set_arq_latency>>(CALL_D_CFG_VIDEO_ARQ_LATENCY),
    only_kept(setting<&Media::video_enabled>(CALL_D_CFG_VIDEO_ENABLE)),
    setting<&Media::bit_rate_limited>(CALL_D_CFG_VIDEO_BITRATE_LIMITED_SET),
    setting<&Media::h264_single_payload_type>(CALL_D_CFG_VIDEO_H264_FORCE_SINGLE_PT),
    setting<&Media::svc_enabled>(CALL_D_CFG_VIDEO_SVC_ENABLE),
    {CALL_D_CFG_VIDEO_SVC_CAP, set_svc, setting<&Media::svc>(0).get},
    unreadable(only_kept(video<&Video::svc_arq, in_own_call<nothing_at_once>>(CALL_D_CFG_VIDEO_SVC_ARQ))),
    write_only(only_kept(video<&Video::h263_clarity_fluency>(CALL_D_CFG_VIDEO_H263CLARITY_FLUENCY_ENABLE))),
    write_only({CALL_D_CFG_VIDEO_RESOLUTION_TABLE, set_table<set_resolution_table, Stream::main_video>, nullptr}),
    write_only(setting<&Media::resolution_range_shift>(CALL_D_CFG_VIDEO_RESOLUTION_RANGE_SHIFT)),
    applied_only<CALL_S_CFG_FEC_RATE, engine::set_video_fec_rate>(CALL_D_CFG_VIDEO_FEC_RATE),
    of_each_line({CALL_D_CFG_VIDEO_BANDWIDTH_DOWN_TABLE, set_table<set_speed_table, 1U>, nullptr}),
    of_each_line({CALL_D_CFG_VIDEO_BANDWIDTH_UP_TABLE, set_table<set_speed_table, 0U>, nullptr}),
    only_kept(setting<&Media::picture_mode>(CALL_D_CFG_VIDEO_PICTURE_MODE)),
    setting<&Media::capture_slice_size>(CALL_D_CFG_VIDEO_CAPTURE_FRAMESLICE_SIZE),
};

}  // namespace

// With constinit the build fails unless the group is complete at compile time, so it can be used
// whatever the order in which other files initialise their globals.
constinit const SettingGroup video_group = group_of_rows<16, rows, CALL_E_ERR_CONFIG_ERROR>();

}  // namespace zan
