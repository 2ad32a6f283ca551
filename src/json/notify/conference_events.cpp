// What happens in conferences: on this machine, on a server, and to the pictures of one.

#include "events/conferences.h"

#include "json/base/local_conference_members.h"
#include "json/notify/event_rows.h"

namespace zan {

namespace {

constexpr FromParameter conference = param1("conf_id"), result = param2("result");

// ---- On this machine

void add_local_conference(Json::Value& param, const CallEvent& event) {
    if (const auto* state = record_in<call_s_confer_local_info>(event)) write_local_conference(param, *state);
}

constexpr MembersOf<call_a_conferee_info> conferee{conferee_members};

constexpr CallEventEntry local{
    .parameters = {param1("call_id")}, .add = add_local_conference, .added = local_conference_added};

// ---- On a server

constexpr Member invitation_members[] = {
    MEMBER("conf_id", CALL_S_SERVERCONF_INCOMING_CALL, ulConfID),
    MEMBER("call_id", CALL_S_SERVERCONF_INCOMING_CALL, ulCallID),
    MEMBER("conf_type", CALL_S_SERVERCONF_INCOMING_CALL, ulConfType),
    MEMBER("sip_account_id", CALL_S_SERVERCONF_INCOMING_CALL, ulSipAccountID),
    MEMBER("remote_user_number", CALL_S_SERVERCONF_INCOMING_CALL, acRemoteNum),
    MEMBER("remote_display_name", CALL_S_SERVERCONF_INCOMING_CALL, acRemoteName),
    MEMBER("remote_user_id_tel", CALL_S_SERVERCONF_INCOMING_CALL, acRemoteNumTel),
    MEMBER("remote_display_name_tel", CALL_S_SERVERCONF_INCOMING_CALL, acRemoteNameTel),
    MEMBER("group_uri", CALL_S_SERVERCONF_INCOMING_CALL, acGroupUri),
    MEMBER("conf_index", CALL_S_SERVERCONF_INCOMING_CALL, acConfIndex),
    MEMBER("svr_auto_answer", CALL_S_SERVERCONF_INCOMING_CALL, bIsAutoAnswer),
    MEMBER("svr_auto_answer_time", CALL_S_SERVERCONF_INCOMING_CALL, ulAutoAnswerTime),
    MEMBER("is_share_line", CALL_S_SERVERCONF_INCOMING_CALL, bIsShareLine),
    MEMBER("share_line_id", CALL_S_SERVERCONF_INCOMING_CALL, ulSCALineID),
    MEMBER("boss_line_id", CALL_S_SERVERCONF_INCOMING_CALL, ulBossLineID),
    MEMBER("boss_num", CALL_S_SERVERCONF_INCOMING_CALL, acBossNum),
    SIGNED_MEMBER("topology", CALL_S_SERVERCONF_INCOMING_CALL, enTopology),
    SIGNED_MEMBER("call_type", CALL_S_SERVERCONF_INCOMING_CALL, enCallType),
};
constexpr MembersOf<CALL_S_SERVERCONF_INCOMING_CALL> invitation{invitation_members};

constexpr Member creation_members[] = {
    MEMBER("conf_media_type", CALL_S_SERVERCONF_CREATE_RESULT, ulMediaType),
    MEMBER("passcode", CALL_S_SERVERCONF_CREATE_RESULT, acPassCode),
};
constexpr MembersOf<CALL_S_SERVERCONF_CREATE_RESULT> creation{creation_members};

constexpr Member connection_members[] = {
    MEMBER("conf_id", CALL_S_SERVERCONF_CONNECT_RESULT, ulConfID),
    MEMBER("call_id", CALL_S_SERVERCONF_CONNECT_RESULT, ulCallID),
    MEMBER("result", CALL_S_SERVERCONF_CONNECT_RESULT, ulResult),
    MEMBER("conf_media_type", CALL_S_SERVERCONF_CONNECT_RESULT, ulMediaType),
    SIGNED_MEMBER("topology", CALL_S_SERVERCONF_CONNECT_RESULT, enTopology),
};
constexpr MembersOf<CALL_S_SERVERCONF_CONNECT_RESULT> connection{connection_members};

constexpr Member person_members[] = {
    MEMBER("attendee_number", CALL_S_CONF_MEMBER, acNum),
    MEMBER("attendee_full_number", CALL_S_CONF_MEMBER, acFullNum),
    MEMBER("role", CALL_S_CONF_MEMBER, enRole),
    MEMBER("attendee_type", CALL_S_CONF_MEMBER, enType),
    MEMBER("state", CALL_S_CONF_MEMBER, enState),
    MEMBER("right", CALL_S_CONF_MEMBER, ulRight),
    MEMBER("attendee_id", CALL_S_CONF_MEMBER, ulAttendeeID),
    MEMBER("link_desktop", CALL_S_CONF_MEMBER, acLinkedDesktop),
    MEMBER("link_ip_phone", CALL_S_CONF_MEMBER, acLinkedPhone),
};

constexpr Member subject_members[] = {
    MEMBER("conf_id", CALL_S_SERVERCONF_SUBJECT, ulConfID),
    MEMBER("subject", CALL_S_SERVERCONF_SUBJECT, acSubject),
};
constexpr MembersOf<CALL_S_SERVERCONF_SUBJECT> subject{subject_members};

constexpr Member data_members[] = {
    MEMBER("conf_id", CALL_S_DATACONF_PARAM, ulConfID),
    MEMBER("role", CALL_S_DATACONF_PARAM, role),
    MEMBER("data_conf_id", CALL_S_DATACONF_PARAM, data_conf_id),
    MEMBER("auth_key", CALL_S_DATACONF_PARAM, auth_key),
    MEMBER("pass_code", CALL_S_DATACONF_PARAM, pass_code),
    MEMBER("cm_addr", CALL_S_DATACONF_PARAM, cm_addr),
    MEMBER("group_uri", CALL_S_DATACONF_PARAM, group_uri),
    MEMBER("conf_type", CALL_S_DATACONF_PARAM, conf_type),
    MEMBER("char_man", CALL_S_DATACONF_PARAM, char_man),
    MEMBER("be_p2p_data_conf", CALL_S_DATACONF_PARAM, be_p2p_data_conf),
};
constexpr MembersOf<CALL_S_DATACONF_PARAM> data_parameters{data_members};

constexpr Member speaker_members[] = {MEMBER("speak_men", CALL_S_CONF_SPEAKER, acSpeakerNum)};
constexpr MembersOf<CALL_S_CONF_SPEAKER> speakers{speaker_members};

constexpr Member move_members[] = {
    MEMBER("conf_id", CALL_S_BETRANSFER_TO_CONF, ulConfID),
    MEMBER("call_id", CALL_S_BETRANSFER_TO_CONF, ulCallID),
    MEMBER("group_uri", CALL_S_BETRANSFER_TO_CONF, acGroupUri),
    MEMBER("conf_index", CALL_S_BETRANSFER_TO_CONF, acConfIndex),
    MEMBER("conf_media_type", CALL_S_BETRANSFER_TO_CONF, ulMediaType),
    MEMBER("topology", CALL_S_BETRANSFER_TO_CONF, enTopology),
};
constexpr MembersOf<CALL_S_BETRANSFER_TO_CONF> move{move_members};

constexpr Member transfer_members[] = {
    MEMBER("conf_id", CALL_S_TRANSFER_TO_CONF_RESULT, ulConfID),
    MEMBER("call_id", CALL_S_TRANSFER_TO_CONF_RESULT, ulCallID),
    MEMBER("result", CALL_S_TRANSFER_TO_CONF_RESULT, ulResult),
};
constexpr MembersOf<CALL_S_TRANSFER_TO_CONF_RESULT> transfer{transfer_members};

constexpr Member entrance_members[] = {
    MEMBER("call_id", CALL_S_ONEKEY_CONF_RESULT, ulCallID),
    MEMBER("result", CALL_S_ONEKEY_CONF_RESULT, ulResult),
    MEMBER("media_type", CALL_S_ONEKEY_CONF_RESULT, ulMediaType),
    SIGNED_MEMBER("conf_topology", CALL_S_ONEKEY_CONF_RESULT, enTopology),
};
constexpr MembersOf<CALL_S_ONEKEY_CONF_RESULT> entrance{entrance_members};

// Where a record names the ids as well.
constexpr FromParameter told_conference = param1("param_to_conf_id"), told_call = param2("param_to_call_id");

// ---- The pictures of a conference. A host that shows them itself has these events turned into texts, too.

constexpr Member window_members[] = {
    MEMBER("video_wnd_type", call_s_videownd_info, videowndtype),
    SIGNED_MEMBER("coordinate_x", call_s_videownd_info, coordinate[0]),
    SIGNED_MEMBER("coordinate_y", call_s_videownd_info, coordinate[1]),
    SIGNED_MEMBER("coordinate_w", call_s_videownd_info, coordinate[2]),
    SIGNED_MEMBER("coordinate_h", call_s_videownd_info, coordinate[3]),
    SIGNED_MEMBER("coordinate_z", call_s_videownd_info, coordinate[4]),
    MEMBER("render", call_s_videownd_info, render),
    MEMBER("index", call_s_videownd_info, index),
    MEMBER("session_id", call_s_videownd_info, sessionid),
    MEMBER("ref_count", call_s_videownd_info, refcount),
    MEMBER("diaplay_type", call_s_videownd_info, displaytype),
    MEMBER("start_image", call_s_videownd_info, startimage),
};

constexpr MembersOf<call_s_videownd_info> window{window_members};

constexpr Member picture_members[] = {
    MEMBER("attend_num", CALL_S_DOUBLE_STREAM_STATUS, acAttendeeNum),
    MEMBER("x_resolution", CALL_S_DOUBLE_STREAM_STATUS, ulWidth),
    MEMBER("y_resolution", CALL_S_DOUBLE_STREAM_STATUS, ulHeight),
    MEMBER("high_or_low_channel", CALL_S_DOUBLE_STREAM_STATUS, enChannel),
    MEMBER("be_double_stream", CALL_S_DOUBLE_STREAM_STATUS, bIsDoubleStream),
    MEMBER("be_own_low_stream", CALL_S_DOUBLE_STREAM_STATUS, bIsSelfLowStream),
    MEMBER("be_flow_ctrl", CALL_S_DOUBLE_STREAM_STATUS, bIsFlowControl),
};
constexpr MembersOf<CALL_S_DOUBLE_STREAM_STATUS> picture{picture_members};

constexpr CallEventEntry texts[] = {
    as_text(events::local_conference_join_success, local),
    as_text(events::local_conference_join_failed, local),
    as_text(events::local_conference_member_dropped, local),
    as_text(events::local_conference_ended, local),
    as_text(events::local_conference_hold_success, local),
    as_text(events::local_conference_hold_failed, local),
    as_text(events::local_conference_resume_success, local),
    as_text(events::local_conference_resume_failed, local),
    as_text(events::local_conference_talk_state, conferee),

    as_text(events::server_conference_invites, invitation),
    as_text(events::server_conference_created, creation, {.parameters = {conference, result}}),
    as_text(events::server_conference_connected, connection),
    as_text(events::server_conference_end_result, {.parameters = {conference, result}}),
    as_text(events::server_conference_ended, {.parameters = {conference}}),
    as_text(events::server_conference_hold_success, {.parameters = {conference, result}}),
    as_text(events::server_conference_hold_failed, {.parameters = {conference, result}}),
    as_text(events::server_conference_resume_success, {.parameters = {conference, result}}),
    as_text(events::server_conference_resume_failed, {.parameters = {conference, result}}),
    as_text(events::server_conference_lock_changed, {.parameters = {conference, param2("be_blocked")}}),
    as_text(events::conference_subject, subject, {.parameters = {told_conference}}),
    as_text(events::data_conference, data_parameters, {.parameters = {told_conference}}),

    as_text(events::moved_into_server_conference, move, {.parameters = {told_conference, told_call}}),
    as_text(events::transfer_to_conference_success, transfer, {.parameters = {told_conference, told_call}}),
    as_text(events::transfer_to_conference_failed, transfer, {.parameters = {told_conference, told_call}}),
    as_text(events::one_key_to_conference_result, entrance),

    as_text(events::server_conference_members, {.parameters = {conference, param2("attendee_count")},
                                                .list = list_of<CALL_S_CONF_MEMBER>("array", person_members)}),
    as_text(events::conference_chairman, {.parameters = {conference}, .text = "chairman_num"}),
    as_text(events::conference_invitation_result, {.parameters = {conference, result}, .text = "attendees"}),
    as_text(events::conference_removal_result, {.parameters = {conference, result}, .text = "attendee_number"}),
    as_text(events::conference_right_changed, {.parameters = {conference, result}, .text = "attendee_number"}),
    as_text(events::conference_member_removed, {.parameters = {conference}, .text = "attendee_num"}),
    as_text(events::conference_member_joined, {.parameters = {conference}}),
    as_text(events::conference_guest_joined, {.parameters = {conference}}),
    as_text(events::conference_member_failed, {.parameters = {conference}}),
    as_text(events::conference_member_left, {.parameters = {conference}}),
    as_text(events::conference_speakers, speakers, {.parameters = {conference}}),
    as_text(events::conference_merged, {.parameters = {conference, result}, .text = "body"}),
    as_text(events::conference_split, {.parameters = {conference, result}, .text = "body"}),

    as_text(CALL_E_EVT_SERVERCONF_VIDEOCONF_CREATEWND_RESULT, window,
            {.parameters = {conference, param2("create_result")}}),
    as_text(CALL_E_EVT_SERVERCONF_VIDEOCONF_CREATEVIDEO_MEETING_FAILED, {.parameters = {conference, param2("reason")}}),
    as_text(CALL_E_EVT_SERVERCONF_VIDEOCONF_LEAVECONF_RESULT, {.parameters = {conference, param2("leave_result")}}),
    as_text(CALL_E_EVT_SERVERCONF_VIDEOCONF_ATTEND_JOINED_CONF, {.parameters = {conference}, .text = "attend_num"}),
    as_text(CALL_E_EVT_SERVERCONF_VIDEOCONF_END_CONF, {.parameters = {conference}}),
    as_text(CALL_E_EVT_SERVERCONF_VIDEOCONF_BEKICKOUT_CONF, {.parameters = {conference}}),
    as_text(CALL_E_EVT_SERVERCONF_VIDEOCONF_LEAVE_CONF, {.parameters = {conference}, .text = "attendee_num"}),
    as_text(CALL_E_EVT_SERVERCONF_VIDEOCONF_VIDEO_STATUS_CHANGE,
            {.parameters = {conference, param2("video_conf_video_status")}, .text = "attendee_num"}),
    as_text(CALL_E_EVT_SERVERCONF_VIDEOCONF_VIDEO_REQUEST_CHANGE,
            {.parameters = {conference, param2("be_open_video")}, .text = "attendee_num"}),
    as_text(CALL_E_EVT_SERVERCONF_VIDEOCONF_VIDEO_DEVICE_STATUS,
            {.parameters = {conference, param2("device_status")}, .text = "attendee_num"}),
    as_text(CALL_E_EVT_SERVERCONF_VIDEOCONF_JOINCHANNEL, picture, {.parameters = {conference}}),
    as_text(CALL_E_EVT_SERVERCONF_VIDEOCONF_VIDEO_DISCONNECT, {.parameters = {conference}}),
    as_text(CALL_E_EVT_SERVERCONF_VIDEOCONF_VIDEO_RECONNECT, {.parameters = {conference}}),
    as_text(CALL_E_EVT_SERVERCONF_VIDEOCONF_USERDEVICE_STATUSCHANGE,
            {.parameters = {conference, param2("local_device_status")}, .text = "attend_num"}),
    as_text(CALL_E_EVT_SERVERCONF_VIDEOCONF_WARNING_FLOWCONTROL, {.parameters = {conference}, .text = "attend_num"}),
    as_text(CALL_E_EVT_SERVERCONF_VIDEOCONF_NOTIFY_FLOWCONTROL, {.parameters = {conference}, .text = "attend_num"}),
    as_text(events::conference_is_visible, {.parameters = {conference}}),
    as_text(events::conference_stays_invisible, {.parameters = {conference}}),
    as_text(CALL_E_EVT_SERVERCONF_VIDEO_ON_FIRST_KEYFRAME, {.parameters = {conference}, .text = "attend_num"}),
    as_text(CALL_E_EVT_SERVERCONF_VIDEOCONF_NET_STATUS, {.parameters = {param1("net_status")}}),
};

}  // namespace

constinit const std::span<const CallEventEntry> conference_event_rows = texts;

}  // namespace zan
