// What clients hear besides: notices of servers and gatekeepers, messages within calls, paging, the service itself.

#include "events/accounts.h"
#include "events/calls.h"
#include "events/conference_of_call.h"
#include "events/service.h"
#include "events/telephone_services.h"
#include "json/notify/event_rows.h"

namespace zan {

namespace {

// ---- Calls. This is the only event that shows a call by the names of its fields.

constexpr Member ended_call_members[] = {
#define ZAN_CALL_STATE(kind, type, name, field) \
    kind("st_CallStateInfo." #type "_" #name, CALL_S_CALL_INFO, stCallStateInfo.field),
#define ZAN_CALL(kind, type, name, field) kind(#type "_" #name, CALL_S_CALL_INFO, field),
#include "json/base/call_fields.def"
#undef ZAN_CALL_STATE
#undef ZAN_CALL
    MEMBER("st_CallStateInfo.uc_M", CALL_S_CALL_INFO, stCallStateInfo.ucM),
    MEMBER("st_CallStateInfo.uc_T", CALL_S_CALL_INFO, stCallStateInfo.ucT),
    ADDRESS_MEMBER("st_CallStateInfo.st_IpAddr", CALL_S_CALL_INFO, stCallStateInfo.bIsIPv6),
    MEMBER("u_dwBandWidth", CALL_S_CALL_INFO, ulBandWidth),
};

// The row for dialog_info lists no parameters beside these members, so body and the two media
// types are what it takes from the event. The strings are what clients read, and renaming a field
// of the struct leaves them as they are.
constexpr Member dialog_members[] = {
    MEMBER("media_type", CALL_S_DIALOG_INFO, media_type),
    MEMBER("sub_media_type", CALL_S_DIALOG_INFO, sub_media_type),
    MEMBER("body", CALL_S_DIALOG_INFO, body),
};

// The struct itself is flat, the prefix confInfo. exists only in these names. The row adds CallId
// from the first parameter, because the record has no member for the call in this table.
constexpr Member ims_conference_members[] = {
    MEMBER("confInfo.Result", CALL_S_IMS_CONF_INFO, ulResult),
    MEMBER("confInfo.ErrText", CALL_S_IMS_CONF_INFO, acErrorText),
    MEMBER("confInfo.Url", CALL_S_IMS_CONF_INFO, acConfUrl),
    MEMBER("confInfo.ConferenceId", CALL_S_IMS_CONF_INFO, acConfID),
    MEMBER("confInfo.TerminalId", CALL_S_IMS_CONF_INFO, acTerminalID),
    MEMBER("confInfo.Psw", CALL_S_IMS_CONF_INFO, acConfPwd),
};

// ---- Accounts and servers

constexpr Member h323_account_members[] = {
    MEMBER("sipaccountid", CALL_S_SIPACCOUNT_INFO, ulSipAccountID),
    SIGNED_MEMBER("regstate", CALL_S_SIPACCOUNT_INFO, enRegState),
    MEMBER("reasoncode", CALL_S_SIPACCOUNT_INFO, ulReasonCode),
    MEMBER("nonstdreason", CALL_S_SIPACCOUNT_INFO, ulNonStdReason),
    MEMBER("usernum", CALL_S_SIPACCOUNT_INFO, acUserNum),
    MEMBER("telnum", CALL_S_SIPACCOUNT_INFO, acTelNum),
    MEMBER("server", CALL_S_SIPACCOUNT_INFO, acServer),
};

// The macro is given enIpType, which says what kind of address it is, rather than the address
// itself. The table serves twice: for gatekeeper_found as a whole record, and in
// add_first_gatekeeper for the first record of a list. A new name here must therefore also go into
// the empty case there and into gatekeeper_added.
constexpr Member gatekeeper_members[] = {
    ADDRESS_MEMBER("callIpaddr", CALL_S_GK_ADDR, enIpType),
};

// A list that is empty has no first one.
void add_first_gatekeeper(Json::Value& param, const CallEvent& event) {
    // Fewer bytes than one record can't be read as an address, so the name stays in the text with
    // an empty value and clients still find it. Of longer data only the first record is read: with
    // three alternates, the second and third don't appear, and AltGKNum from the first parameter
    // is all that tells of them.
    if (event.data.size() < sizeof(CALL_S_GK_ADDR))
        param["callIpaddr"] = "";
    else
        write_members(param, gatekeeper_members, event.data.data());
}
// Declares to the row what add_first_gatekeeper writes by itself. Name and kind must agree with
// both of its branches, and As::text fits the empty string as well as an address.
constexpr Parameter gatekeeper_added[] = {{"callIpaddr", As::text}};

// One record carries the token, the two servers and the expiry together, so a client gets them in
// a single text. The row lists no parameters, so this table is where another value of the record
// would have to be added.
constexpr Member token_members[] = {
    MEMBER("token", CALL_S_PORTAL_TOKEN_INFO, acToken),
    MEMBER("eab_server", CALL_S_PORTAL_TOKEN_INFO, acAddressBookServer),
    MEMBER("group_server", CALL_S_PORTAL_TOKEN_INFO, acGroupServer),
    MEMBER("user_name", CALL_S_PORTAL_TOKEN_INFO, acUserName),
    MEMBER("expire", CALL_S_PORTAL_TOKEN_INFO, ulExpiry),
};

// The strings are the interface to clients and the third arguments are the fields. Here both are
// spelled alike, letter for letter, but they are independent: a field can be renamed freely, a
// string can't without clients losing the value. The account isn't in this table, the row takes it
// from the first parameter.
constexpr Member meeting_members[] = {
    MEMBER("meeting_topic", CALL_S_MEETING_MSG, meeting_topic),
    MEMBER("meeting_time", CALL_S_MEETING_MSG, meeting_time),
    MEMBER("converner", CALL_S_MEETING_MSG, converner),
    MEMBER("attendee", CALL_S_MEETING_MSG, attendee),
    MEMBER("host", CALL_S_MEETING_MSG, host),
    MEMBER("host_id", CALL_S_MEETING_MSG, host_id),
    MEMBER("conf_id", CALL_S_MEETING_MSG, conf_id),
    MEMBER("access_number", CALL_S_MEETING_MSG, access_number),
    MEMBER("security_code", CALL_S_MEETING_MSG, security_code),
    MEMBER("start_data", CALL_S_MEETING_MSG, start_data),
    MEMBER("validity_peroid_data", CALL_S_MEETING_MSG, validity_peroid_data),
    MEMBER("content", CALL_S_MEETING_MSG, content),
};

// ---- Groups

constexpr Member hunt_group_members[] = {
    MEMBER("sip_account_id", CALL_S_HUNTGROUP_STATUS, account_id),
    MEMBER("no", CALL_S_HUNTGROUP_STATUS, number),
    MEMBER("contactstatus", CALL_S_HUNTGROUP_STATUS, status),
};
// Only the beginning of an announcement shows these names. The row for its end has nothing but
// group_id, so a client that wants to name the group then must have kept what it got at the
// beginning.
constexpr Member paging_members[] = {
    MEMBER("group_name", CALL_S_PAGING_INFO, acGroupName),
    MEMBER("group_number", CALL_S_PAGING_INFO, acGroupNum),
};

// Each row ties one event to the values its text shows: param1 and param2 name the two numbers
// that come with an event, MembersOf names the fields of its record. For terminal_call_state with
// the numbers 1 and 3, before is 1 and after is 3. The type given to MembersOf must be the struct
// that the table's members were taken from. Rows that set key depart from the default, and clients
// look for the values where it says, so it can't be changed for tidiness.
constexpr CallEventEntry texts[] = {
    as_text(events::local_end_call_result, MembersOf<CALL_S_CALL_INFO>{ended_call_members}, {.key = "params"}),
    as_text(events::terminal_call_state, {.parameters = {param1("before"), param2("after")}, .key = "params"}),
    as_text(events::refer_notify, {.parameters = {param1("call_id")}}),
    as_text(events::dialog_info, MembersOf<CALL_S_DIALOG_INFO>{dialog_members}),
    as_text(events::conference_information, MembersOf<CALL_S_IMS_CONF_INFO>{ims_conference_members},
            {.parameters = {param1("CallId")}, .key = "params"}),
    as_text(events::conference_answers, {.parameters = {param1("callId")}, .key = "params"}),

    as_text(events::h323_account_info, MembersOf<CALL_S_SIPACCOUNT_INFO>{h323_account_members}),
    as_text(events::start_h323_stack_result, {.parameters = {param1("ret")}}),
    as_text(events::gatekeeper_found, MembersOf<CALL_S_GK_ADDR>{gatekeeper_members}, {.key = "params"}),
    as_text(
        events::alternate_gatekeepers,
        {.parameters = {param1("AltGKNum")}, .add = add_first_gatekeeper, .added = gatekeeper_added, .key = "params"}),
    as_text(events::server_link_ok, {.parameters = {param1("call_id"), param1("checking_server_index")}}),
    as_text(CALL_E_EVT_SUB_NETADDR_RESULT_INFO, {.key = nullptr}),
    as_text(CALL_E_EVT_SIP_AUTH_INFO_WRITTEN, {.parameters = {param1("account_id")}}),
    as_text(events::sip_auth_type, {.parameters = {param1("sip_account"), param2("auth_type")}}),
    as_text(CALL_E_EVT_PASSWORD_CHANGEED_RESULT, {.parameters = {param1("result")}}),
    as_text(CALL_E_EVT_KEPLO_TOKEN_REFRESH, MembersOf<CALL_S_PORTAL_TOKEN_INFO>{token_members}),
    as_text(events::meeting_message, MembersOf<CALL_S_MEETING_MSG>{meeting_members},
            {.parameters = {param1("sip_account_id")}}),

    as_text(CALL_E_EVT_VMTC_VERSION_INFO, {.parameters = {param1("ver_info")}}),
    as_text(CALL_E_EVT_VMTC_DISCONNECT, {.parameters = {param1("info")}}),
    as_text(CALL_E_EVT_VMTC_CONNECTOK, {.parameters = {param1("info")}}),
    as_text(CALL_E_EVT_SYN_MISSCALL, {.key = nullptr}),
    as_text(CALL_E_EVT_HUNTGROUP_STATUS_CHANGE, MembersOf<CALL_S_HUNTGROUP_STATUS>{hunt_group_members}),
    as_text(events::announcement_begins, MembersOf<CALL_S_PAGING_INFO>{paging_members},
            {.parameters = {param1("group_id")}}),
    as_text(events::announcement_ended, {.parameters = {param1("group_id")}}),
    as_text(events::sip_port_changed, {.parameters = {param1("sip_port")}}),
    as_text(events::service_stopped),
};

}  // namespace

// The array above is hidden in the unnamed namespace, and this span is the way to it from outside.
// A const at namespace scope stays internal unless it was declared extern before, so the included
// header has to declare it. With constinit it is ready before any code runs, whatever the order in
// which other files are initialised.
constinit const std::span<const CallEventEntry> notice_event_rows = texts;

}  // namespace zan
