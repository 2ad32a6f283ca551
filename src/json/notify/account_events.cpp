// What accounts are told about logins, rights, features and mailboxes.

#include <arpa/inet.h>

#include <algorithm>

#include "events/accounts.h"
#include "events/telephone_services.h"
#include "json/notify/event_rows.h"

namespace zan {

namespace {

// The record behind an event; all zero when it has none.
template <typename Record>
Record record_of(const CallEvent& event) {
    Record record{};
    std::copy_n(event.data.data(), std::min(event.data.size(), sizeof(record)), reinterpret_cast<std::byte*>(&record));
    return record;
}

// ---- Rights

constexpr Member right_members[] = {
    MEMBER("right", call_s_service_info, right),
    MEMBER("register", call_s_service_info, registered),
    MEMBER("active_access_code", call_s_service_info, activeaccesscode),
    MEMBER("deactive_access_code", call_s_service_info, deactiveaccesscode),
};

constexpr RecordList rights{"service_info_array", right_members, sizeof(call_s_service_info),
                            offsetof(call_s_serviceright_cfg, rights), CALL_E_SERVICE_RIGHT_TYPE_BUTT};

// ---- Mailboxes

constexpr Member waiting_members[] = {
    MEMBER("msg_type", CALL_S_MSG_SUMMARY, enType),
    MEMBER("new_msg_num", CALL_S_MSG_SUMMARY, ulNewMsg),
    MEMBER("old_msg_num", CALL_S_MSG_SUMMARY, ulOldMsg),
    MEMBER("new_emg_msg_num", CALL_S_MSG_SUMMARY, ulNewUrgentMsg),
    MEMBER("old_emg_msg_num", CALL_S_MSG_SUMMARY, ulOldUrgentMsg),
    MEMBER("subscriber", CALL_S_MSG_SUMMARY, acAccount),
};

constexpr RecordList waiting{"array",
                             waiting_members,
                             sizeof(CALL_S_MSG_SUMMARY),
                             offsetof(CALL_S_MSG_WAIT_INFO, astSummary),
                             std::size(CALL_S_MSG_WAIT_INFO{}.astSummary),
                             offsetof(CALL_S_MSG_WAIT_INFO, ulCount),
                             "msg_count"};

// ---- Logins

constexpr Member address_book_members[] = {
    MEMBER("eua_type", CALL_S_NET_ADDRESS, enEuaType),   MEMBER("address", CALL_S_NET_ADDRESS, acAddress),
    MEMBER("username", CALL_S_NET_ADDRESS, acUserName),  MEMBER("password_len", CALL_S_NET_ADDRESS, ulPasswordLen),
    MEMBER("password", CALL_S_NET_ADDRESS, aucPassword), MEMBER("file_path", CALL_S_NET_ADDRESS, acFilePath),
    MEMBER("dn_value", CALL_S_NET_ADDRESS, acDnValue),   MEMBER("version", CALL_S_NET_ADDRESS, acVersion),
};

void add_address_book(Json::Value& param, const CallEvent& event) {
    const auto first = record_of<CALL_S_NET_ADDRESS>(event);
    write_members(param, address_book_members, &first);
}

constexpr Parameter address_book_added[] = {{"", As::uint32, address_book_members}};

void add_new_place(Json::Value& param, const CallEvent& event) {
    const auto logout = record_of<CALL_S_FORCE_UNREG_INFO>(event);
    char address[INET6_ADDRSTRLEN] = {};
    inet_ntop(logout.ucIpType == 0 ? AF_INET6 : AF_INET, logout.aucAddress, address, sizeof(address));
    param["is_kick_off"] = logout.bIsKickOff;
    param["ip_type"] = int{logout.ucIpType};
    param["ip_address"] = address;
}

constexpr Parameter new_place_added[] = {{"is_kick_off"}, {"ip_type"}, {"ip_address", As::text}};

// ---- All of them

constexpr FromParameter account = param1("sip_account_id");
constexpr FromParameter result = param1("result");

constexpr CallEventEntry texts[] = {
    as_text(events::address_books, {.parameters = {account}, .add = add_address_book, .added = address_book_added}),
    as_text(events::forced_logout, {.parameters = {account}, .add = add_new_place, .added = new_place_added}),
    as_text(events::new_service_right, {.parameters = {account}, .list = rights}),

    as_text(events::ipt_service_success, {.parameters = {param1("ipt_service_type")}}),
    as_text(events::ipt_service_failed, {.parameters = {param1("ipt_service_type")}}),

    as_text(events::messages_waiting, {.parameters = {account}, .list = waiting}),
    as_text(events::voicemail_subscribed, {.parameters = {account}}),
    as_text(events::voicemail_subscription_failed, {.parameters = {account}}),
    as_text(events::voicemail_listed, {.parameters = {account, param2("data_length")}, .text = "data"}),
    as_text(events::voicemail_list_failed, {.parameters = {account}}),
    as_text(events::voicemail_forwarded, {.parameters = {account}}),
    as_text(events::voicemail_forward_failed, {.parameters = {account}}),
    as_text(events::voicemail_deleted, {.parameters = {account}}),
    as_text(events::voicemail_delete_failed, {.parameters = {account}}),
    as_text(events::voicemail_emptied, {.parameters = {account}}),
    as_text(events::voicemail_emptying_failed, {.parameters = {account}}),

    as_text(events::booked_conferences, {.parameters = {result, param2("sip_account")}, .text = "file_name_list"}),
};

}  // namespace

constinit const std::span<const CallEventEntry> account_event_rows = texts;

}  // namespace zan
