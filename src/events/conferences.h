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
inline constexpr LocalConference local_conference_unhold_success{CALL_E_EVT_LCONF_UNHOLD_SUCESS};
inline constexpr LocalConference local_conference_unhold_failed{CALL_E_EVT_LCONF_UNHOLD_FAILED};
inline constexpr Event<call_a_conferee_info> local_conference_talk_state{CALL_E_EVT_LCONF_TALK_STATE_CHANGE};

// On a server

inline constexpr Event<ConferenceId, Result> server_conference_hold_success{CALL_E_EVT_SERVERCONF_HOLD_SUCESS};
inline constexpr Event<ConferenceId, Result> server_conference_hold_failed{CALL_E_EVT_SERVERCONF_HOLD_FAILED};
inline constexpr Event<ConferenceId, Result> server_conference_unhold_success{CALL_E_EVT_SERVERCONF_UNHOLD_SUCESS};
inline constexpr Event<ConferenceId, Result> server_conference_unhold_failed{CALL_E_EVT_SERVERCONF_UNHOLD_FAILED};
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
inline constexpr Event<CallId> ims_conference_joined{CALL_E_EVT_IMS_CONF_JOIN_IND};

}  // namespace zan::events
