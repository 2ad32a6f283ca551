// What happens to accounts and calls.

#include "events/accounts.h"
#include "events/calls.h"
#include "events/conferences.h"
#include "events/telephone_services.h"
#include "json/notify/call_info_members.h"
#include "json/notify/event_rows.h"
#include "zan_call/accounts.h"
#include "zan_call/event_ids.h"
#include "zan_call/frame_queue.h"

namespace zan {

namespace {

constexpr Member account_members[] = {
    MEMBER("sip_account_id", CALL_S_SIPACCOUNT_INFO, ulSipAccountID),
    SIGNED_MEMBER("register_state", CALL_S_SIPACCOUNT_INFO, enRegState),
    MEMBER("reason_code", CALL_S_SIPACCOUNT_INFO, ulReasonCode),
    MEMBER("user_number", CALL_S_SIPACCOUNT_INFO, acUserNum),
    MEMBER("tel_number", CALL_S_SIPACCOUNT_INFO, acTelNum),
    MEMBER("server", CALL_S_SIPACCOUNT_INFO, acServer),
};

constexpr MembersOf<CALL_S_SIPACCOUNT_INFO> account_info{account_members};
constexpr MembersOf<CALL_S_CALL_INFO> call_info{call_info_members};

// The caller hears the ringing only once the client knows of the call.
void alert_call(const CallEvent& event) { zan_call_alerting_call(event.param1); }

void tell_picture_sizes(const CallEvent&) { ResetForceFrame(); }

constexpr CallEventEntry texts[] = {
    as_text(events::sip_account_info, account_info),
    as_text(events::call_start_result, {.parameters = {param1("call_id"), param2("result")}}),
    as_text(events::call_end_failed, {.parameters = {param1("call_id"), param2("result")}}),
    as_text(events::call_divert_failed, {.parameters = {param1("call_id"), param2("result")}}),
    as_text(events::call_incoming, call_info, {.before = alert_call, .description = "CALL_E_EVT_CALL_INCOMMING"}),
    as_text(events::call_outgoing, call_info),
    as_text(events::call_ringback, call_info),
    as_text(events::call_connected, call_info, {.before = tell_picture_sizes}),
    as_text(events::call_ended, call_info),
    as_text(events::call_destroyed, call_info),
    as_text(events::call_hold_success, call_info),
    as_text(events::call_hold_failed, call_info),
    as_text(events::call_resume_success, call_info),
    as_text(events::call_resume_failed, call_info),
    as_text(events::blind_transfer_accepted, call_info),
    as_text(events::blind_transfer_success, call_info),
    as_text(events::blind_transfer_failed, call_info),
    as_text(events::attended_transfer_success, call_info),
    as_text(events::attended_transfer_failed, call_info),
    as_text(CALL_E_EVT_CALL_MODIFY_SUCCESS, call_info),
    as_text(CALL_E_EVT_CALL_MODIFY_FAILED, call_info),
    as_text(events::call_joined_conference, call_info),
    as_text(events::mobile_extend_success, call_info),
    as_text(events::mobile_extend_failed, call_info),
    as_text(CALL_E_EVT_CALL_CALLPARK_GET_SUCCESS, call_info),
    as_text(CALL_E_EVT_CALL_CALLPARK_GET_FAILED, call_info),
    as_text(CALL_E_EVT_CALL_CALLPARK_INVALID),
    as_text(events::transferred_to_preset_conference, call_info, {.parameters = {param1("param_to_call_id")}}),
    as_text(events::server_conference_mute_changed, {.parameters = {param1("param_to_conf_id"), param2("be_muted")}}),
    as_text(CALL_E_EVT_CALL_CALLOUT_TIMEOUT, call_info),
    as_text(CALL_E_EVT_CALL_REPORTED_CALLINFO, call_info),
    as_text(events::unified_message),
    as_text(events::pickup_remote_info, {.parameters = {param1("call_id")}}),
    as_text(events::call_back_list, {.parameters = {param1("ulSipAccountID"), param2("ulACBCount")}}),
    as_text(events::intercom_pickup_success, call_info, {.parameters = {param1("ulCallID")}}),
    as_text(events::intercom_pickup_failed, call_info, {.parameters = {param1("ulCallID")}}),
    as_text(events::intercom_picked_up, call_info, {.parameters = {param1("ulCallID")}}),
    as_text(events::remote_info_updated, call_info, {.parameters = {param1("ulCallID")}}),
    as_text(events::call_reinvited, call_info, {.parameters = {param2("hold_type")}}),
    as_text(events::one_key_to_voicemail_success, call_info),
    as_text(events::one_key_to_voicemail_failed, call_info),
    as_text(events::call_park_failed, call_info),
};

}  // namespace

constinit const std::span<const CallEventEntry> call_event_rows = texts;

}  // namespace zan
