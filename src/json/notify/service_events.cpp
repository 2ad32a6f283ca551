// What clients hear of the telephone system's services: shared lines, pickup, forwarding, parking, recording, codes.

#include "events/accounts.h"
#include "events/calls.h"
#include "events/telephone_services.h"
#include "json/notify/event_rows.h"

namespace zan {

namespace {

// These describe one entry of state_list, not the whole data of the event: list_of applies them to
// records of CALL_S_SCA_LINE_INFO, while state_count comes from the first parameter. The originate
// type is marked as signed, since a 32-bit -1 read without its sign would be 4294967295.
constexpr Member line_members[] = {
    MEMBER("sip_account_id", CALL_S_SCA_LINE_INFO, ulSipAccountID),
    MEMBER("appearance_index", CALL_S_SCA_LINE_INFO, ulAppearanceIndex),
    MEMBER("appearance_state", CALL_S_SCA_LINE_INFO, ulAppearanceState),
    SIGNED_MEMBER("originate_type", CALL_S_SCA_LINE_INFO, enOriginateType),
    MEMBER("display_name", CALL_S_SCA_LINE_INFO, acDisplayName),
    MEMBER("display_num", CALL_S_SCA_LINE_INFO, acDisplayNum),
};

// The record holds only the two numbers. The account concerned and the indication come as
// parameters of the event, and the row sets them beside these.
constexpr Member ring_members[] = {
    MEMBER("callerno", CALL_S_GROUP_RING, caller),
    MEMBER("ringno", CALL_S_GROUP_RING, ring),
};

// The part of the record that exists once. The entries behind it have a table of their own, and
// the row joins both: these members directly, forward_entries as its list.
constexpr Member forward_members[] = {
    MEMBER("recv_notify_app", CALL_S_FORWARD_RESULT, acRecvNotifyApp),
};
// Offsets here count from the start of one entry, not of CALL_S_FORWARD_RESULT. The position of
// the array within the record is given separately in forward_entries.
constexpr Member forward_entry_members[] = {
    MEMBER("sip_account_id", CALL_S_FORWARD_RESULT_ENTRY, ulSipAccountID),
    MEMBER("call_id", CALL_S_FORWARD_RESULT_ENTRY, ulCallID),
    MEMBER("fwd_type", CALL_S_FORWARD_RESULT_ENTRY, enForwardType),
    MEMBER("fwd_dst_type", CALL_S_FORWARD_RESULT_ENTRY, enDestinationType),
    MEMBER("fwd_on_off", CALL_S_FORWARD_RESULT_ENTRY, enOnOff),
    MEMBER("destination_num", CALL_S_FORWARD_RESULT_ENTRY, acNumber),
    MEMBER("fwd_result", CALL_S_FORWARD_RESULT_ENTRY, ulResult),
};
// Tells how to walk the array inside the record: size of an entry, where the array starts, how
// many fit, where the count stands and under which name it is shown. Entry 2 thus begins two entry
// sizes after astEntry. The room is taken from the array's own type, so it follows when the struct
// is changed.
constexpr RecordList forward_entries{"array",
                                     forward_entry_members,
                                     sizeof(CALL_S_FORWARD_RESULT_ENTRY),
                                     offsetof(CALL_S_FORWARD_RESULT, astEntry),
                                     std::size(CALL_S_FORWARD_RESULT{}.astEntry),
                                     offsetof(CALL_S_FORWARD_RESULT, ulCount),
                                     "fwd_num"};

// An entry is a bare row of characters, not a struct with a field that MEMBER could name. So the
// member is written by hand: text at offset 0, as long as one row of acNumber.
constexpr Member history_number[] = {
    {"history_num", As::text, 0, sizeof(CALL_S_HISTORY_INFO::acNumber[0])},
};
// The step from one number to the next is the same row length that history_number uses. Both come
// from acNumber[0], so they can't drift apart. ulCount is shown as num_count.
constexpr RecordList history_numbers{"array",
                                     history_number,
                                     sizeof(CALL_S_HISTORY_INFO::acNumber[0]),
                                     offsetof(CALL_S_HISTORY_INFO, acNumber),
                                     std::size(CALL_S_HISTORY_INFO{}.acNumber),
                                     offsetof(CALL_S_HISTORY_INFO, ulCount),
                                     "num_count"};

// Only call_recorded has a record to show. The rows for success and failure of recording share its
// id and id_type but carry no status or right.
constexpr Member record_members[] = {
    MEMBER("record_status", CALL_S_RECORD_INFO, ulRecordStatus),
    MEMBER("record_right", CALL_S_RECORD_INFO, ulRecordRight),
};

// Shared by the rows whose first parameter is shown as sip_account_id. Some rows spell that name
// differently, as account_id or sip_accout_id, and keep their own entry: putting this one there
// would change the name that clients read.
constexpr FromParameter account = param1("sip_account_id");
// Fits only where the call is the first parameter. In ims_forward_result the account comes first
// and the call second, so that row names its call by param2.
constexpr FromParameter call = param1("call_id");
// Stands beside account in the rows for seizing and releasing a line: the first number is the
// account, the second the line.
constexpr FromParameter line = param2("line_id");
constexpr FromParameter service = param1("ip_service_type");
// The entries are plain 32-bit numbers, so there is no table of members, unlike the list of line
// states. The rows for both outcomes of a batch use it and name the second parameter result_num.
constexpr RecordList results = list_of<uint32_t>("result_list");

// A row may combine parameters, members of a record, a list within the data, and a name for data
// that is itself text, as sub_data for blf_subscribed. Designated initialisers must keep the order
// in which the struct declares its fields, so parameters stands before list and text. The contact
// status is read with its sign, unlike the other second parameters here.
constexpr CallEventEntry texts[] = {
    as_text(events::line_states_subscription_failed, {.parameters = {account}}),
    as_text(events::line_states_unsubscription_failed, {.parameters = {account}}),
    as_text(events::line_release_failed, {.parameters = {account, line}}),
    as_text(events::line_released, {.parameters = {account, line}}),
    as_text(events::line_seized, {.parameters = {account, line}}),
    as_text(events::line_seize_failed, {.parameters = {account, line}}),
    as_text(events::line_states,
            {.parameters = {param1("state_count")}, .list = list_of<CALL_S_SCA_LINE_INFO>("state_list", line_members)}),
    as_text(CALL_E_EVT_CALL_CLEAN_SCALINE, {.parameters = {param1("account_id"), param2("appearance_lineindex")}}),

    as_text(events::record_success, {.parameters = {param1("id"), param2("id_type")}}),
    as_text(events::record_failed, {.parameters = {param1("id"), param2("id_type")}}),
    as_text(events::unrecord_success, {.parameters = {param1("id"), param2("id_type")}}),
    as_text(events::unrecord_failed, {.parameters = {param1("id"), param2("id_type")}}),
    as_text(events::call_recorded, MembersOf<CALL_S_RECORD_INFO>{record_members},
            {.parameters = {param1("id"), param2("id_type")}}),

    as_text(events::group_ring, MembersOf<CALL_S_GROUP_RING>{ring_members},
            {.parameters = {param1("indicate"), param2("sipaccoutid")}}),
    as_text(events::forward_result, MembersOf<CALL_S_FORWARD_RESULT>{forward_members}, {.list = forward_entries}),
    as_text(events::ims_forward_result, {.parameters = {account, param2("call_id")}, .list = history_numbers}),
    as_text(CALL_E_EVT_TURN_CALL_NOTIFY,
            {.parameters = {param1("indicate"), param2("sip_account_id")}, .text = "number"}),
    as_text(events::blf_subscribed, {.parameters = {account, param2("result")}, .text = "sub_data"}),
    as_text(events::rls_subscribed, {.parameters = {account, param2("result")}}),
    as_text(CALL_E_EVT_CALL_INTERCOM_NUMBER, {.parameters = {param1("sip_accout_id")}, .text = "pszintercomnumber"}),
    as_text(events::call_park_success, {.parameters = {call}}),
    as_text(events::call_busy, {.parameters = {call}}),
    as_text(CALL_E_EVT_CALL_PINCODE_VALID, {.parameters = {call, param2("bPinCodeValid")}}),
    as_text(CALL_E_EVT_CALL_PINCODE_OK, {.parameters = {call}}),
    as_text(CALL_E_EVT_CALL_PINCODE_ERROR, {.parameters = {call}}),
    as_text(CALL_E_EVT_CALL_CALLACCEPTED_RMTCTRL, {.parameters = {call, param2("rmt_ctrl")}}),

    as_text(events::logout, {.key = nullptr}),
    as_text(events::ipt_batch_success, {.parameters = {service, param2("result_num")}, .list = results}),
    as_text(events::ipt_batch_failed, {.parameters = {service, param2("result_num")}, .list = results}),
    as_text(CALL_E_EVT_SET_CALL_LIMIT_ON_LOCKED, {.key = nullptr}),
    as_text(CALL_E_EVT_SET_CALL_LIMIT_OFF_LOCKED, {.key = nullptr}),
    as_text(CALL_E_EVT_ACCOUNT_STATUS_CHANGE, {.parameters = {account, signed_param2("contact_status")}}),
    as_text(events::switch_dnd_success, {.key = nullptr}),
    as_text(events::switch_dnd_failed, {.key = nullptr}),
};

}  // namespace

// The span refers to a constant array that lasts as long as the process, so it can be kept and
// copied freely.
constinit const std::span<const CallEventEntry> service_event_rows = texts;

}  // namespace zan
