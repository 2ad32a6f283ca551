// Services of the telephone system: shared lines, forwarding, call-back, parking, pickup, recording.
#pragma once

#include "events/event_of_call.h"

namespace zan::events {

// Shared lines

inline constexpr Event<AccountId> line_states_subscribed{CALL_E_EVT_CALL_CALLINFO_SUB_SUCCESS};
inline constexpr Event<AccountId> line_states_subscription_failed{CALL_E_EVT_CALL_CALLINFO_SUB_FAILED};
inline constexpr Event<AccountId> line_states_unsubscribed{CALL_E_EVT_CALL_CALLINFO_UNSUB_SUCCESS};
inline constexpr Event<AccountId> line_states_unsubscription_failed{CALL_E_EVT_CALL_CALLINFO_UNSUB_FAILED};
inline constexpr Event<Count, std::span<const CALL_S_SCA_LINE_INFO>> line_states{CALL_E_EVT_CALL_CALLINFO_NOTIFY};
inline constexpr Event<AccountId, Value> line_seized{CALL_E_EVT_CALL_LINESEIZE_SUCCESS};
inline constexpr Event<AccountId, Value> line_seize_failed{CALL_E_EVT_CALL_LINESEIZE_FAILED};
inline constexpr Event<AccountId, Value> line_released{CALL_E_EVT_CALL_LINESEIZE_UNSUB_SUCCESS};
inline constexpr Event<AccountId, Value> line_release_failed{CALL_E_EVT_CALL_LINESEIZE_UNSUB_FAILED};

// Features that are switched on and off

inline constexpr Event<Kind, AccountId, CALL_S_IPT_RESULT> ipt_service_success{CALL_E_EVT_SET_IPT_SERVICE_SUCCESS};
inline constexpr Event<Kind, AccountId, CALL_S_IPT_RESULT> ipt_service_failed{CALL_E_EVT_SET_IPT_SERVICE_FAILED};
// The result of each account
inline constexpr Event<Kind, Count, std::span<const Result>> ipt_batch_success{
    CALL_E_EVT_SET_IPT_SERVICE_BATCH_SUCCESS};
inline constexpr Event<Kind, Count, std::span<const Result>> ipt_batch_failed{CALL_E_EVT_SET_IPT_SERVICE_BATCH_FAILED};
inline constexpr Event<Kind, Value, Value> switch_dnd_success{CALL_E_EVT_SWITCH_DND_SUCCESS};
inline constexpr Event<Kind, Value, Value> switch_dnd_failed{CALL_E_EVT_SWITCH_DND_FAIL};
inline constexpr Event<CALL_S_FORWARD_RESULT> forward_result{CALL_E_EVT_FORWARD_RESULT};

// Call-back on busy; a part of the client of its own follows some of it

inline constexpr uint32_t call_back_part = 1;

inline constexpr Event<AccountId, const char*> call_back_registered{CALL_E_EVT_CALL_ACBCALL_ACTIVE_SUCCESS,
                                                                    call_back_part};
inline constexpr Event<AccountId, const char*> call_back_registration_failed{CALL_E_EVT_CALL_ACBCALL_ACTIVE_FAILED,
                                                                             call_back_part};
// A call tells them with a record, a subscription with the number alone.
inline constexpr Event<AccountId, CALL_S_ACB_CALL_INFO> call_back_request{CALL_E_EVT_CALL_ACBCALL_REQ};
inline constexpr Event<AccountId, Value, const char*> call_back_possible{CALL_E_EVT_CALL_ACBCALL_REQ};
inline constexpr Event<AccountId, Value, call_s_ipt_data> call_back_timeout{CALL_E_EVT_CALL_ACBCALL_TIMEOUT};
inline constexpr Event<AccountId, const char*> call_back_expired{CALL_E_EVT_CALL_ACBCALL_TIMEOUT};
inline constexpr Event<AccountId, Count, std::span<const CALL_S_ACB_ENTRY>> call_back_list{
    CALL_E_EVT_CALL_ACB_LIST_NOTIFY};

// Pickup, parking, intercom

inline constexpr Event<Kind, AccountId, CALL_S_GROUP_RING> group_ring{CALL_E_EVT_PICKUP_NOTIFY};
inline constexpr Event<CallId, CALL_S_REMOTE_PARTY> pickup_remote_info{CALL_E_EVT_CALL_PICKUP_REMOTE_INFO};
inline constexpr Event<CallId> call_park_success{CALL_E_EVT_CALL_CALLPARK_SUCCESS};
inline constexpr StateOfCall call_park_failed{CALL_E_EVT_CALL_CALLPARK_FAILED};
inline constexpr StateOfCall intercom_pickup_success{CALL_E_EVT_CALL_PICKUP_INTERCOM_SUCCESS};
inline constexpr StateOfCall intercom_pickup_failed{CALL_E_EVT_CALL_PICKUP_INTERCOM_FAILED};
inline constexpr StateOfCall intercom_picked_up{CALL_E_EVT_CALL_INTERCOM_BEPICKUP};

// Announcements to a group of telephones

inline constexpr Event<Value, CALL_S_PAGING_INFO> announcement_begins{CALL_E_EVT_PAGING_INCOMING};
inline constexpr Event<Value> announcement_ended{CALL_E_EVT_PAGING_ENDED};

// Recording: of a call, or of the conference that it belongs to (kind 1)

inline constexpr Event<Value, Kind> record_success{CALL_E_EVT_CALL_RECORD_SUCCESS};
inline constexpr Event<Value, Kind> record_failed{CALL_E_EVT_CALL_RECORD_FAILED};
inline constexpr Event<Value, Kind> unrecord_success{CALL_E_EVT_CALL_UNRECORD_SUCCESS};
inline constexpr Event<Value, Kind> unrecord_failed{CALL_E_EVT_CALL_UNRECORD_FAILED};
inline constexpr Event<Value, Kind, CALL_S_RECORD_INFO> call_recorded{CALL_E_EVT_CALL_RECORDINFO_NOTIFY};

}  // namespace zan::events
