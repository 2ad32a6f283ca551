// Conferences on this machine and on a server.
#pragma once

#include "events/event_of_call.h"

namespace zan::events {

// The conference of three that this side mixes

using LocalConference = Event<CallId, call_s_confer_local_info>;

inline constexpr LocalConference local_conference_join_success{CALL_E_EVT_LCONF_JOIN_SUCCESS};
inline constexpr LocalConference local_conference_join_failed{CALL_E_EVT_LCONF_JOIN_FAILED};
inline constexpr LocalConference local_conference_member_dropped{CALL_E_EVT_LCONF_CONFEREE_DROPED};
inline constexpr LocalConference local_conference_ended{CALL_E_EVT_LCONF_CONFER_ENDED};
inline constexpr LocalConference local_conference_hold_success{CALL_E_EVT_LCONF_HOLD_SUCESS};
inline constexpr LocalConference local_conference_hold_failed{CALL_E_EVT_LCONF_HOLD_FAILED};
inline constexpr LocalConference local_conference_resume_success{CALL_E_EVT_LCONF_UNHOLD_SUCESS};
inline constexpr LocalConference local_conference_resume_failed{CALL_E_EVT_LCONF_UNHOLD_FAILED};
inline constexpr Event<call_a_conferee_info> local_conference_talk_state{CALL_E_EVT_LCONF_TALK_STATE_CHANGE};

// On a server: how it begins and ends

inline constexpr Event<ConferenceId, CallId, CALL_S_SERVERCONF_INCOMING_CALL> server_conference_invites{
    CALL_E_EVT_SERVERCONF_INCOMING};
inline constexpr Event<ConferenceId, Result, CALL_S_SERVERCONF_CREATE_RESULT> server_conference_created{
    CALL_E_EVT_SERVERCONF_CREATE_RESULT};
inline constexpr Event<ConferenceId, Result> server_conference_not_created{CALL_E_EVT_SERVERCONF_CREATE_RESULT};
inline constexpr Event<ConferenceId, Result, CALL_S_SERVERCONF_CONNECT_RESULT> server_conference_connected{
    CALL_E_EVT_SERVERCONF_CONNECT_RESULT};
inline constexpr Event<ConferenceId, Result> server_conference_end_result{CALL_E_EVT_SERVERCONF_END_RESULT};
inline constexpr Event<ConferenceId> server_conference_ended{CALL_E_EVT_SERVERCONF_ENDED};
// A call of this side has become one with a conference.
inline constexpr Event<ConferenceId, CallId, CALL_S_BETRANSFER_TO_CONF> moved_into_server_conference{
    CALL_E_EVT_SERVERCONF_BETRANSFERTOCONF};

// Who is in it; the text is a number

using ConferenceMember = Event<ConferenceId, const char*>;

inline constexpr ConferenceMember conference_member_joined{CALL_E_EVT_SERVERCONF_ATTENDEEJOINED_SUCCESS};
inline constexpr ConferenceMember conference_guest_joined{CALL_E_EVT_SERVERCONF_ACCESSCODEJOINED_SUCCESS};  // uninvited
inline constexpr ConferenceMember conference_member_failed{CALL_E_EVT_SERVERCONF_ATTENDEEJOINED_FAILED};
inline constexpr ConferenceMember conference_member_left{CALL_E_EVT_SERVERCONF_ATTENDEEQUIT};
inline constexpr ConferenceMember conference_member_removed{CALL_E_EVT_SERVERCONF_ATTENDEEKICKED};
inline constexpr ConferenceMember conference_chairman{CALL_E_EVT_SERVERCONF_CHAIRMAN_NUM};
inline constexpr Event<ConferenceId, Result, const char*> conference_removal_result{
    CALL_E_EVT_SERVERCONF_DROPATTENDEE_RESULT};
inline constexpr Event<ConferenceId, Result, Flag, const char*> conference_right_changed{
    CALL_E_EVT_SERVERCONF_MODIFYATTENDEE_RESULT};
inline constexpr Event<ConferenceId, Result, const char*> conference_merged{CALL_E_EVT_SERVERCONF_MERGER_RESULT};
inline constexpr Event<ConferenceId, Result, const char*> conference_split{CALL_E_EVT_SERVERCONF_SPLIT_RESULT};
// Numbers stand behind one another, in fields of the size that the client had given them.
inline constexpr Event<ConferenceId, Result, Count, std::span<const char>> conference_invitation_result{
    CALL_E_EVT_SERVERCONF_ADDATTENDEE_RESULT};
inline constexpr Event<ConferenceId, CALL_S_CONF_SPEAKER> conference_speakers{CALL_E_EVT_SERVERCONF_ADDRESSOR};

// What it is like

inline constexpr Event<ConferenceId, CALL_S_SERVERCONF_SUBJECT> conference_subject{CALL_E_EVT_SERVERCONF_SUBJECT};
inline constexpr Event<ConferenceId, CALL_S_DATACONF_PARAM> data_conference{CALL_E_EVT_SERVERCONF_DATACONF_PARAM};
inline constexpr Event<ConferenceId, Flag> server_conference_lock_changed{CALL_E_EVT_SERVERCONF_LOCK_STATUS_CHANGE};

inline constexpr Event<ConferenceId> conference_is_visible{CALL_E_EVT_SERVERCONF_VOICECONF_TO_VIDEOCONF_SUCCESS};
inline constexpr Event<ConferenceId> conference_stays_invisible{CALL_E_EVT_SERVERCONF_VOICECONF_TO_VIDEOCONF_FAILED};

inline constexpr Event<ConferenceId, Result> server_conference_hold_success{CALL_E_EVT_SERVERCONF_HOLD_SUCESS};
inline constexpr Event<ConferenceId, Result> server_conference_hold_failed{CALL_E_EVT_SERVERCONF_HOLD_FAILED};
inline constexpr Event<ConferenceId, Result> server_conference_resume_success{CALL_E_EVT_SERVERCONF_UNHOLD_SUCESS};
inline constexpr Event<ConferenceId, Result> server_conference_resume_failed{CALL_E_EVT_SERVERCONF_UNHOLD_FAILED};
inline constexpr Event<ConferenceId, Count, Value, std::span<const CALL_S_CONF_MEMBER>> server_conference_members{
    CALL_E_EVT_SERVERCONF_REFRESHLIST};
inline constexpr Event<ConferenceId, Flag> server_conference_mute_changed{CALL_E_EVT_SERVERCONF_MUTE_STATUS_CHANGE};
inline constexpr Event<CallId, Result, CALL_S_ONEKEY_CONF_RESULT> one_key_to_conference_result{
    CALL_E_EVT_SERVERCONF_CONNECT_ONEKEY_TO_CONF_RESULT};
inline constexpr Event<ConferenceId, CallId, CALL_S_TRANSFER_TO_CONF_RESULT> transfer_to_conference_success{
    CALL_E_EVT_SERVERCONF_TRANSFERTOCONF_SUCCESS};
inline constexpr Event<ConferenceId, CallId, CALL_S_TRANSFER_TO_CONF_RESULT> transfer_to_conference_failed{
    CALL_E_EVT_SERVERCONF_TRANSFERTOCONF_FAILED};
inline constexpr Event<CallId, CALL_S_CALL_INFO> transferred_to_preset_conference{CALL_E_EVT_BETRANSFERTOPRERECECONF};

}  // namespace zan::events
