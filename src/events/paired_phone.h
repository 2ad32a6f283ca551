// What a desk phone does that shares an account with this PC.
#pragma once

#include "events/event.h"

namespace zan::events {

using PairedPhone = Event<AccountId, Value, CALL_S_JOINT_CMD_INFO>;

// By the phone's id, then by the PC's; see the event's text.
inline constexpr Event<CallId, CallId, std::span<const char>> phone_wants_conference{
    CALL_E_EVT_TO_UI_JOINT_CREATE_CONFERENCE};
inline constexpr Event<ConferenceId, Result> phones_call_became_conference{CALL_E_EVT_TO_UI_JOINT_REFER_RESULT};
inline constexpr Event<CALL_S_JOINT_MSCONF_INFO> phone_joined_conference{CALL_E_EVT_TO_UI_JOINT_JOINMSCONF};

// The server calls for its user, or has told at which numbers it can reach him.
inline constexpr Event<CallId, Kind, CALL_S_CTD_BINDNO_LIST> click_to_dial{CALL_E_EVT_TO_UI_CTD_INFO};

}  // namespace zan::events
