// What clients hear of a call's sound and picture, of their quality, and of the devices.

#include "events/call_media.h"
#include "events/devices.h"
#include "events/presentation.h"
#include "json/notify/event_rows.h"

namespace zan {

namespace {

constexpr Member modify_members[] = {
    MEMBER("is_video", CALL_S_MODIFY_VIDEO_RESULT, bIsVideo),
    MEMBER("orient_type", CALL_S_MODIFY_VIDEO_RESULT, ulOrientType),
    SIGNED_MEMBER("video_mod_result", CALL_S_MODIFY_VIDEO_RESULT, enVideoResult),
};
constexpr Member view_members[] = {
    SIGNED_MEMBER("media_type", CALL_S_REFRESH_VIEW, enMediaType),
    SIGNED_MEMBER("view_event", CALL_S_REFRESH_VIEW, enViewEvent),
};
constexpr Member decode_members[] = {
    SIGNED_MEMBER("media_type", CALL_S_DECODE_SUCCESS, enMediaType),
};

// ---- Quality

constexpr Member net_quality_members[] = {
    MEMBER("netquality_change.call_id", CALL_S_NET_QUALITY, ulCallID),
    MEMBER("netquality_change.net_err", CALL_S_NET_QUALITY, ulError),
    MEMBER("netquality_change.net_level", CALL_S_NET_QUALITY, ulLevel),
};
constexpr Member audio_net_members[] = {
    MEMBER("statistic_netinfo.call_id", CALL_S_NET_INFO, ulCallID),
    MEMBER("statistic_netinfo.lost", CALL_S_NET_INFO, ulLost),
    MEMBER("statistic_netinfo.delay", CALL_S_NET_INFO, ulDelay),
    MEMBER("statistic_netinfo.jitter", CALL_S_NET_INFO, ulJitter),
};
constexpr Member video_net_members[] = {
    MEMBER("lost", CALL_S_NET_INFO, ulLost),
    MEMBER("delay", CALL_S_NET_INFO, ulDelay),
    MEMBER("jitter", CALL_S_NET_INFO, ulJitter),
};
constexpr Member video_quality_members[] = {
    MEMBER("net_err", CALL_S_VIDEO_QUALITY, ulError),
    MEMBER("net_level", CALL_S_VIDEO_QUALITY, ulLevel),
};
constexpr Member report_members[] = {
    MEMBER("call_id", CALL_S_STATISTIC_QOS, ulCallId),
    MEMBER("mos_value", CALL_S_STATISTIC_QOS, fMos),
    WHOLE_MEMBER("lost_value", CALL_S_STATISTIC_QOS, fJitterBufferLoss),
    WHOLE_MEMBER("netlost_value", CALL_S_STATISTIC_QOS, fNetLoss),
    WHOLE_MEMBER("jitter_value", CALL_S_STATISTIC_QOS, fJitter),
    WHOLE_MEMBER("delay_value", CALL_S_STATISTIC_QOS, fDelay),
};
constexpr Member local_report_members[] = {
    MEMBER("mos_value", CALL_S_LOCAL_QOS_INFO, fRecvMos),
    MEMBER("jb_lost_value", CALL_S_LOCAL_QOS_INFO, ulRecvJBLost),
    MEMBER("net_lost_value", CALL_S_LOCAL_QOS_INFO, ulRecvNetLost),
    MEMBER("jitter_value", CALL_S_LOCAL_QOS_INFO, ulRecvJitter),
    MEMBER("delay_value", CALL_S_LOCAL_QOS_INFO, ulRecvDelay),
};

constexpr Member channel_members[] = {
    SIGNED_MEMBER("event_info.media_type", CALL_S_LOGIC_CHANNEL_INFO, enMediaType),
    SIGNED_MEMBER("event_info.coder_type", CALL_S_LOGIC_CHANNEL_INFO, enCoderType),
    SIGNED_MEMBER("event_info.action", CALL_S_LOGIC_CHANNEL_INFO, enAction),
};

constexpr Member loopback_members[] = {
    MEMBER("callid", CALL_S_LOOPBACK_INFO, callid),
    SIGNED_MEMBER("type", CALL_S_LOOPBACK_INFO, type),
    SIGNED_MEMBER("direction", CALL_S_LOOPBACK_INFO, operate),
};
constexpr MembersOf<CALL_S_LOOPBACK_INFO> loopback{loopback_members};

constexpr FromParameter call = param1("call_id");

constexpr CallEventEntry texts[] = {
    as_text(events::rtp_created, {.parameters = {call}}),
    as_text(events::video_added, {.parameters = {call, param2("orient_type")}}),
    as_text(events::video_removed, {.parameters = {call}}),
    as_text(events::video_modify_result, MembersOf<CALL_S_MODIFY_VIDEO_RESULT>{modify_members},
            {.parameters = {call, param2("result")}}),
    as_text(CALL_E_EVT_REFRESH_VIEW, MembersOf<CALL_S_REFRESH_VIEW>{view_members}, {.parameters = {call}}),
    as_text(events::decode_success, MembersOf<CALL_S_DECODE_SUCCESS>{decode_members}, {.parameters = {call}}),

    as_text(events::net_quality_changed, MembersOf<CALL_S_NET_QUALITY>{net_quality_members}, {.parameters = {call}}),
    as_text(events::audio_net_info, MembersOf<CALL_S_NET_INFO>{audio_net_members}, {.parameters = {call}}),
    as_text(events::mean_opinion_score, {.parameters = {call, param2("mos")}}),
    as_text(events::quality_report, MembersOf<CALL_S_STATISTIC_QOS>{report_members}),
    as_text(events::local_quality_report, MembersOf<CALL_S_LOCAL_QOS_INFO>{local_report_members},
            {.parameters = {call}}),
    as_text(events::video_net_info, MembersOf<CALL_S_NET_INFO>{video_net_members}, {.parameters = {call}}),
    as_text(events::video_quality, MembersOf<CALL_S_VIDEO_QUALITY>{video_quality_members}, {.parameters = {call}}),

    as_text(events::mobile_route_changed, {.parameters = {call, param2("route")}}),
    as_text(events::audio_file_ended, {.parameters = {param1("handle")}}),
    as_text(events::speaker_volume_changed, {.parameters = {param1("volume")}}),
    as_text(events::mic_volume_changed, {.parameters = {param1("volume")}}),
    as_text(CALL_E_EVT_AUDIO_UNIT_INIT),
    as_text(events::set_input_device_failed),
    as_text(events::set_output_device_failed),

    as_text(events::logic_channel, MembersOf<CALL_S_LOGIC_CHANNEL_INFO>{channel_members}, {.parameters = {call}}),
    as_text(events::mic_mute_state, {.parameters = {param1("CallId"), param2("bIsMuted")}, .key = "params"}),
    as_text(events::no_stream_duration, {.parameters = {param1("callId"), param2("Duration")}, .key = "params"}),
    as_text(events::srtp_state, {.parameters = {call, param2("is_srtp")}}),
    as_text(events::loop_wanted, loopback),
    as_text(events::loop_refused, loopback),
    as_text(events::loop_started, loopback),
    as_text(events::loop_ended, loopback),
    as_text(events::token_result, {.parameters = {param1("CallIndex"), param2("Result")}, .key = "params"}),
    as_text(events::conference_control_possible, {.parameters = {call, param2("ido_overbfcp")}}),
    as_text(events::floor_control_restarted, {.parameters = {call}}),
};

}  // namespace

constinit const std::span<const CallEventEntry> media_event_rows = texts;

}  // namespace zan
