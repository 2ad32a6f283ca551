// What happens to accounts and calls.

#include <algorithm>

#include "common/text.h"
#include "events/accounts.h"
#include "events/calls.h"
#include "events/conferences.h"
#include "events/telephone_services.h"
#include "json/notify/call_info_members.h"
#include "json/notify/event_rows.h"
#include "platform/crypto/crypto.h"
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

constexpr Member message_members[] = {
    MEMBER("sip_account_id", CALL_S_UM_MSG, ulAccountID),
    MEMBER("msg_type", CALL_S_UM_MSG, MsgType),
    MEMBER("from_num", CALL_S_UM_MSG, acFromUserNum),
};

// What somebody has written, without the blank line before it.
void add_written_text(Json::Value& param, const CallEvent& event) {
    const auto* message = record_in<CALL_S_UM_MSG>(event);
    if (!message) return;
    std::string_view written = text_of(message->acContent);
    written.remove_prefix(std::min(written.find_first_not_of("\r\n"), written.size()));
    std::string text(written);
    if (text_of(message->acContentTransferEncoding).find("base64") != std::string_view::npos)
        if (const auto decoded = crypto::from_base64(written)) text.assign(decoded->begin(), decoded->end());
    param["content"] = text;
}
constexpr Parameter written_text_added[] = {{"content", As::text}};

constexpr Member picked_up_members[] = {
    MEMBER("tel_num", CALL_S_REMOTE_PARTY, acNumber),
    MEMBER("display_name", CALL_S_REMOTE_PARTY, acName),
};

constexpr Member called_back_members[] = {MEMBER("callee_number", CALL_S_ACB_ENTRY, acNumber)};

// An empty list brings an entry, too.
void add_called_back(Json::Value& param, const CallEvent& event) {
    Json::Value& list = param["array"];
    constexpr size_t size = sizeof(CALL_S_ACB_ENTRY);
    for (size_t i = 0; i < event.param2 && (i + 1) * size <= event.data.size(); ++i)
        write_members(list.append(Json::Value()), called_back_members, event.data.data() + i * size);
}
constexpr Parameter called_back_added[] = {{"array", As::uint32, called_back_members, true}};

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
    as_text(events::unified_message, MembersOf<CALL_S_UM_MSG>{message_members},
            {.add = add_written_text, .added = written_text_added}),
    as_text(events::pickup_remote_info, MembersOf<CALL_S_REMOTE_PARTY>{picked_up_members},
            {.parameters = {param1("call_id")}}),
    as_text(events::call_back_list, {.parameters = {param1("ulSipAccountID"), param2("ulACBCount")},
                                     .add = add_called_back,
                                     .added = called_back_added}),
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
