// The presentation beside the main video: a screen or a document.

#include "adapters/media/media_adapter.h"
#include "calls/media/devices.h"
#include "settings/groups.h"
#include "settings/stream_rows.h"

namespace zan {

namespace {

using Media = MediaSettings;
using Data = VideoStreamSettings;

// Connects the ids for the presentation with the data stream of an account's MediaSettings. The
// main video has the same kind of settings and the same engine functions, so the helpers here fix
// which stream is meant: data picks the stored stream, presentation adds the engine's stream
// number. The table then names a field for each id and, where something has to happen at once, the
// function that does it.
template <auto Member, auto Apply = nothing_at_once>
constexpr SettingRow data(uint32_t id) {
    // StreamField joins two member pointers, first the stream within MediaSettings and then the
    // field within the stream. Leaving out Apply gives a row that stores and does nothing more.
    return row<StreamField<&Media::data, Member>, Apply>(id);
}

// The engine's functions serve both streams: 1 is the presentation.
template <auto Apply>
constexpr auto presentation = [](auto value) { return Apply(value, 1); };

// Turns an engine function of a value and a stream into one of the value alone, as rows need it:
// with set_video_ars, a value of 1 ends as set_video_ars(1, 1). A function put here must take the
// stream as its second argument.
template <auto Apply>
constexpr auto in_own_presentation = in_own_call<presentation<Apply>>;

// The new value isn't used: the policy is worked out without it, so it must be stored before this
// runs. A failure is logged and the setting still succeeds.
Result prefer_clarity_or_fluency(uint32_t) {
    logged(follow_presentation_policy());  // running presentations follow
    return 0;
}

// The wrappers work from the inside out, each taking a finished row and returning a changed one.
// Rows with a nullptr getter are marked write_only, and the tables get Stream::presentation so
// that the main video's tables aren't touched. The port range is checked by are_ports_for_media as
// for sound.
constexpr SettingRow rows[] = {
    data<&Data::level>(CALL_D_CFG_DATA_LEVEL),
    data<&Data::arq, in_own_call<nothing_at_once>>(CALL_D_CFG_DATA_ARQ),
    data<&Data::tactic, in_own_call<prefer_clarity_or_fluency>>(CALL_D_CFG_DATA_TACTIC),
    write_only({CALL_D_CFG_DATA_CODEC, set_picture_codecs<&Media::data>, nullptr}),
    data<&Data::error_correcting, in_own_call<nothing_at_once>>(CALL_D_CFG_DATA_ERRORCORRECTING),
    data<&Data::frame_size, in_own_call<nothing_at_once>>(CALL_D_CFG_DATA_FRAMESIZE),
    data<&Data::data_rate, in_own_call<nothing_at_once>>(CALL_D_CFG_DATA_DATARATE),
    only_kept(data<&Data::hd_accelerate, in_own_call<nothing_at_once>>(CALL_D_CFG_DATA_HDACCELERATE)),
    data<&Data::frame_rate, in_own_call<nothing_at_once>>(CALL_D_CFG_DATA_FRAMERATE),
    data<&Data::key_frame_interval, in_own_presentation<engine::set_video_key_frame_interval>>(
        CALL_D_CFG_DATA_KEYFRAMEINTERVAL),
    data<&Data::ars, in_own_presentation<engine::set_video_ars>>(CALL_D_CFG_DATA_ARS),
    checked<StreamField<&Media::data, &Data::port_range>, in_own_presentation<use_video_ports>, are_ports_for_media>(
        CALL_D_CFG_DATA_PORT_RANGE),
    setting<&Media::data_capture_function, engine::set_data_capture>(CALL_D_CFG_DATA_CAPTURE_FUNC),
    data<&Data::loss_rate, in_own_presentation<engine::set_video_net_loss_rate>>(CALL_D_CFG_DATA_NETLOSSRATE),
    of_each_line(write_only(
        {CALL_D_CFG_DATA_H264_QUALITY_LEVEL, set_table<set_h264_quality_table, Stream::presentation>, nullptr})),
    unreadable(without_effect(CALL_D_CFG_DATA_H263_CAP)),
    unreadable(without_effect(CALL_D_CFG_DATA_FOLLOW_FLASH)),
    unreadable(data<&Data::clarity_fluency>(CALL_D_CFG_DATA_CLARITY_FLUENCY_ENABLE)),
    unreadable(setting<&Media::data_enabled>(CALL_D_CFG_MEDIA_ENABLE_DATA)),
    unreadable(only_kept(data<&Data::sec_version, in_own_call<nothing_at_once>>(CALL_D_CFG_DATA_SEC_VERSION))),
    unreadable(
        row<StreamCodecField<&Media::data, codec_named("H264").number, &CodecSetting::payload_type>, nothing_at_once>(
            CALL_D_CFG_DATA_H264_PT)),
    unreadable(setting<&Media::data_format_upgrade>(CALL_D_CFG_DATA_FORMAT_UPGRADE)),
    data<&Data::arq_latency, in_own_presentation<engine::set_arq_latency>>(CALL_D_CFG_DATA_ARQ_LATENCY),
    of_each_line(write_only({CALL_D_CFG_DATA_PARAM_TABLE, set_table<set_video_table, Stream::presentation>, nullptr})),
    setting<&Media::vyre_priority>(CALL_D_CFG_DATA_VYRE_PRIORITY),
    unreadable(only_kept(data<&Data::h263_clarity_fluency>(CALL_D_CFG_DATA_H263CLARITY_FLUENCY_ENABLE))),
    write_only({CALL_D_CFG_DATA_RESOLUTION_TABLE, set_table<set_resolution_table, Stream::presentation>, nullptr}),
    only_kept(setting<&Media::data_complexity_control>(CALL_D_CFG_DATA_COMPLEXITY_CTRL_ENBALE)),
    setting<&Media::data_fir_interval>(CALL_D_CFG_DATA_FIR_RSPN_INTERVAL),
};

}  // namespace

// 17 is the first byte of this group's ids, 0x11.
constinit const SettingGroup data_group = group_of_rows<17, rows, CALL_E_ERR_CONFIG_ERROR>();

}  // namespace zan
