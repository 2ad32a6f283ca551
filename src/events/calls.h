// The life of a call, as the client follows it.
#pragma once

#include "events/event_of_call.h"

namespace zan::events {

// From the first ring to the end

inline constexpr EventOfCall<Result> call_start_result{CALL_E_EVT_CALL_STARTCALL_RESULT};
inline constexpr Event<CallId, CALL_S_CALL_INFO> call_incoming{CALL_E_EVT_CALL_INCOMING};
inline constexpr Event<CallId, CALL_S_CALL_INFO> call_outgoing{CALL_E_EVT_CALL_OUTGOING};
inline constexpr Event<CallId, Count, Value, CALL_S_CALL_INFO> call_ringback{CALL_E_EVT_CALL_RINGBACK};
inline constexpr StateOfCall call_connected{CALL_E_EVT_CALL_CONNECTED};
inline constexpr StateOfCall call_ended{CALL_E_EVT_CALL_ENDED};
inline constexpr StateOfCall call_destroyed{CALL_E_EVT_CALL_DESTROY};
inline constexpr Event<CALL_S_CALL_INFO> local_end_call_result{CALL_E_EVT_LOCAL_END_CALL_RESULT};
inline constexpr Event<CallId, Result> call_end_failed{CALL_E_EVT_CALL_ENDCALL_FAILED};
inline constexpr Event<Value, Value> terminal_call_state{CALL_E_EVT_TEMINAL_CALL_STATE};  // before, after

// What people ask of a running call

inline constexpr StateOfCall call_hold_success{CALL_E_EVT_CALL_HOLD_SUCCESS};
inline constexpr StateOfCall call_hold_failed{CALL_E_EVT_CALL_HOLD_FAILED};
inline constexpr StateOfCall call_resume_success{CALL_E_EVT_CALL_UNHOLD_SUCCESS};
inline constexpr StateOfCall call_resume_failed{CALL_E_EVT_CALL_UNHOLD_FAILED};
inline constexpr StateOfCall blind_transfer_accepted{CALL_E_EVT_CALL_BLD_TRANSFER_RECV_SUC_RSP};
inline constexpr StateOfCall blind_transfer_success{CALL_E_EVT_CALL_BLD_TRANSFER_SUCCESS};
inline constexpr StateOfCall blind_transfer_failed{CALL_E_EVT_CALL_BLD_TRANSFER_FAILED};
inline constexpr StateOfCall attended_transfer_success{CALL_E_EVT_CALL_ATD_TRANSFER_SUCCESS};
inline constexpr StateOfCall attended_transfer_failed{CALL_E_EVT_CALL_ATD_TRANSFER_FAILED};
inline constexpr StateOfCall mobile_extend_success{CALL_E_EVT_CALL_MOBILE_EXTEND_SUCCESS};
inline constexpr StateOfCall mobile_extend_failed{CALL_E_EVT_CALL_MOBILE_EXTEND_FAILED};
inline constexpr StateOfCall one_key_to_voicemail_success{CALL_E_EVT_CALL_ONEKEY_TO_WM_ON_CALL_SUCCESS};
inline constexpr StateOfCall one_key_to_voicemail_failed{CALL_E_EVT_CALL_ONEKEY_TO_WM_ON_CALL_FAIL};
// Refused at once, before the call was asked.
inline constexpr Event<CallId, Result> one_key_to_voicemail_refused{CALL_E_EVT_CALL_ONEKEY_TO_WM_ON_CALL_FAIL};
inline constexpr Event<CallId, Result> call_divert_failed{CALL_E_EVT_CALL_DIVERT_FAILED};
inline constexpr StateOfCall call_joined_conference{CALL_E_EVT_CALL_JOIN_CONF};

// What the far end does

inline constexpr Event<CallId, Kind, CALL_S_CALL_INFO> call_reinvited{CALL_E_EVT_CALL_CALL_REINVITED};  // hold type
inline constexpr Event<CallId, AccountId, CALL_S_SESSION_MODIFIED> session_modified{CALL_E_EVT_SESSION_MODIFIED};
inline constexpr Event<CallId, CALL_S_CALL_INFO> remote_info_updated{CALL_E_EVT_CALL_UPATE_REMOTEINFO};
inline constexpr Event<AccountId, CallId, CALL_S_HISTORY_INFO> ims_forward_result{CALL_E_EVT_IMS_FORWARD_RESULT};
inline constexpr Event<CallId> call_busy{CALL_E_EVT_CALL_183_BUSY};
inline constexpr Event<CallId> conference_answers{CALL_E_EVT_IMS_CONF_JOIN_IND};
inline constexpr Event<CallId, const char*> portrait{CALL_E_EVT_CALL_HEAD_IMG_UPDATE};
inline constexpr EventOfCall<> refer_notify{CALL_E_EVT_REFER_NOTIFY};
inline constexpr EventOfCall<CALL_S_DIALOG_INFO> dialog_info{CALL_E_EVT_DIALOG_INFO};
inline constexpr Event<CallId> null_capabilities_received{CALL_E_EVT_RECV_NULL_TCS};
inline constexpr Event<CallId> paying_site_indicated{CALL_E_EVT_PAYING_SITE_IND};

}  // namespace zan::events
