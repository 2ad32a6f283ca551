// What happens to accounts and calls.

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

// The caller hears the ringing only once the client knows of the call.
void alert_call(const CallEvent& event) { zan_call_alerting_call(event.param1); }

void tell_picture_sizes(const CallEvent&) { ResetForceFrame(); }

constexpr CallEventEntry rows[] = {
    {.event = CALL_E_EVT_SIPACCOUNT_INFO, .record = account_members},
    {.event = CALL_E_EVT_CALL_STARTCALL_RESULT, .parameters = {param1("call_id"), param2("result")}},
    {.event = CALL_E_EVT_CALL_ENDCALL_FAILED, .parameters = {param1("call_id"), param2("result")}},
    {.event = CALL_E_EVT_CALL_DIVERT_FAILED, .parameters = {param1("call_id"), param2("result")}},
    {.event = CALL_E_EVT_CALL_INCOMING,
     .record = call_info_members,
     .before = alert_call,
     .description = "CALL_E_EVT_CALL_INCOMMING"},
    {.event = CALL_E_EVT_CALL_OUTGOING, .record = call_info_members},
    {.event = CALL_E_EVT_CALL_RINGBACK, .record = call_info_members},
    {.event = CALL_E_EVT_CALL_CONNECTED, .record = call_info_members, .before = tell_picture_sizes},
    {.event = CALL_E_EVT_CALL_ENDED, .record = call_info_members},
    {.event = CALL_E_EVT_CALL_DESTROY, .record = call_info_members},
    {.event = CALL_E_EVT_CALL_HOLD_SUCCESS, .record = call_info_members},
    {.event = CALL_E_EVT_CALL_HOLD_FAILED, .record = call_info_members},
    {.event = CALL_E_EVT_CALL_UNHOLD_SUCCESS, .record = call_info_members},
    {.event = CALL_E_EVT_CALL_UNHOLD_FAILED, .record = call_info_members},
    {.event = CALL_E_EVT_CALL_BLD_TRANSFER_RECV_SUC_RSP, .record = call_info_members},
    {.event = CALL_E_EVT_CALL_BLD_TRANSFER_SUCCESS, .record = call_info_members},
    {.event = CALL_E_EVT_CALL_BLD_TRANSFER_FAILED, .record = call_info_members},
    {.event = CALL_E_EVT_CALL_ATD_TRANSFER_SUCCESS, .record = call_info_members},
    {.event = CALL_E_EVT_CALL_ATD_TRANSFER_FAILED, .record = call_info_members},
    {.event = CALL_E_EVT_CALL_MODIFY_SUCCESS, .record = call_info_members},
    {.event = CALL_E_EVT_CALL_MODIFY_FAILED, .record = call_info_members},
    {.event = CALL_E_EVT_CALL_JOIN_CONF, .record = call_info_members},
    {.event = CALL_E_EVT_CALL_MOBILE_EXTEND_SUCCESS, .record = call_info_members},
    {.event = CALL_E_EVT_CALL_MOBILE_EXTEND_FAILED, .record = call_info_members},
    {.event = CALL_E_EVT_CALL_CALLPARK_GET_SUCCESS, .record = call_info_members},
    {.event = CALL_E_EVT_CALL_CALLPARK_GET_FAILED, .record = call_info_members},
    {.event = CALL_E_EVT_CALL_CALLPARK_INVALID},
    {.event = CALL_E_EVT_BETRANSFERTOPRERECECONF,
     .parameters = {param1("param_to_call_id")},
     .record = call_info_members},
    {.event = CALL_E_EVT_SERVERCONF_MUTE_STATUS_CHANGE, .parameters = {param1("param_to_conf_id"), param2("be_muted")}},
    {.event = CALL_E_EVT_CALL_CALLOUT_TIMEOUT, .record = call_info_members},
    {.event = CALL_E_EVT_CALL_REPORTED_CALLINFO, .record = call_info_members},
    {.event = CALL_E_EVT_UM_MSG_NOTIFY},
    {.event = CALL_E_EVT_CALL_PICKUP_REMOTE_INFO, .parameters = {param1("call_id")}},
    {.event = CALL_E_EVT_CALL_ACB_LIST_NOTIFY, .parameters = {param1("ulSipAccountID"), param2("ulACBCount")}},
    {.event = CALL_E_EVT_CALL_PICKUP_INTERCOM_SUCCESS, .parameters = {param1("ulCallID")}, .record = call_info_members},
    {.event = CALL_E_EVT_CALL_PICKUP_INTERCOM_FAILED, .parameters = {param1("ulCallID")}, .record = call_info_members},
    {.event = CALL_E_EVT_CALL_INTERCOM_BEPICKUP, .parameters = {param1("ulCallID")}, .record = call_info_members},
    {.event = CALL_E_EVT_CALL_UPATE_REMOTEINFO, .parameters = {param1("ulCallID")}, .record = call_info_members},
    {.event = CALL_E_EVT_CALL_CALL_REINVITED, .parameters = {param2("hold_type")}, .record = call_info_members},
    {.event = CALL_E_EVT_CALL_ONEKEY_TO_WM_ON_CALL_SUCCESS, .record = call_info_members},
    {.event = CALL_E_EVT_CALL_ONEKEY_TO_WM_ON_CALL_FAIL, .record = call_info_members},
    {.event = CALL_E_EVT_CALL_CALLPARK_FAILED, .record = call_info_members},
};

}  // namespace

constinit const std::span<const CallEventEntry> call_event_rows = rows;

}  // namespace zan
