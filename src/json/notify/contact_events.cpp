// What clients hear of other people: their state, their address book entry, and that they can be called back.

#include <cstring>

#include "common/text.h"
#include "events/accounts.h"
#include "events/telephone_services.h"
#include "json/notify/event_rows.h"

namespace zan {

namespace {

constexpr Member contact_members[] = {
    MEMBER("index", CALL_S_CONTACT_INFO, index),
    MEMBER("staff_account", CALL_S_CONTACT_INFO, staff_account),
    MEMBER("person_name", CALL_S_CONTACT_INFO, person_name),
    MEMBER("sex", CALL_S_CONTACT_INFO, sex),
    MEMBER("staffno", CALL_S_CONTACT_INFO, staffno),
    MEMBER("ip_num", CALL_S_CONTACT_INFO, ip_num),
    MEMBER("dept_name", CALL_S_CONTACT_INFO, dept_name),
    MEMBER("title", CALL_S_CONTACT_INFO, title),
    MEMBER("cell_phone", CALL_S_CONTACT_INFO, cell_phone),
    MEMBER("seat_phone", CALL_S_CONTACT_INFO, seat_phone),
    MEMBER("other_phone", CALL_S_CONTACT_INFO, other_phone),
    MEMBER("other_phone2", CALL_S_CONTACT_INFO, other_phone2),
    MEMBER("homephone", CALL_S_CONTACT_INFO, homephone),
    MEMBER("officephone1", CALL_S_CONTACT_INFO, officephone[0]),
    MEMBER("officephone2", CALL_S_CONTACT_INFO, officephone[1]),
    MEMBER("officephone3", CALL_S_CONTACT_INFO, officephone[2]),
    MEMBER("officephone4", CALL_S_CONTACT_INFO, officephone[3]),
    MEMBER("officephone5", CALL_S_CONTACT_INFO, officephone[4]),
    MEMBER("officephone6", CALL_S_CONTACT_INFO, officephone[5]),
    MEMBER("email", CALL_S_CONTACT_INFO, email),
    MEMBER("address", CALL_S_CONTACT_INFO, address),
    MEMBER("state", CALL_S_CONTACT_INFO, state),
    MEMBER("uri_domain", CALL_S_CONTACT_INFO, uri_domain),
    MEMBER("avatar_id", CALL_S_CONTACT_INFO, avatar_id),
    MEMBER("linkage_state", CALL_S_CONTACT_INFO, linkage_state),
};

constexpr Member request_members[] = {
    MEMBER("sip_account_id", CALL_S_ACB_CALL_INFO, ulSipAccountID),
    MEMBER("remote_num", CALL_S_ACB_CALL_INFO, acRemoteNum),
};
constexpr Member timeout_members[] = {
    MEMBER("recv_notify_app", call_s_ipt_data, acRecvNotifyApp),
    MEMBER("cancel_next_iffail", call_s_ipt_data, cancel_next_if_failed),
    SIGNED_MEMBER("ipt_service_type", call_s_ipt_data, enIPTServiceType),
};

// A server's notice brings the number alone.
template <typename Record>
void add_number(Json::Value& param, const CallEvent& event) {
    if (event.data.size() >= sizeof(Record)) return;
    param["sip_account_id"] = event.param1;
    param["remote_num"] = text_in(event.data);
}
constexpr Parameter number_added[] = {{"sip_account_id"}, {"remote_num", As::text}};

// As a text for people, "2001 busy, 2002 offline", and one by one.
void add_states(Json::Value& param, const CallEvent& event) {
    constexpr const char* words[] = {"offline", "online", "busy", "away", "do not disturb"};
    std::string body;
    Json::Value& contacts = param["contacts"] = Json::Value(Json::arrayValue);
    constexpr size_t first = offsetof(CALL_S_ONLINE_STATE_CHUNK, astState), size = sizeof(CALL_S_ONLINE_STATE);
    for (size_t at = first; at + size <= event.data.size(); at += size) {
        CALL_S_ONLINE_STATE state;
        std::memcpy(&state, event.data.data() + at, size);
        const std::string number(text_of(state.acNumber));
        const std::string word = words[state.ucState < std::size(words) ? state.ucState : 0];
        body.append(body.empty() ? "" : ", ").append(number).append(" ").append(word);
        Json::Value& contact = contacts.append(Json::Value());
        contact["number"] = number;
        contact["state"] = word;
    }
    param["body"] = body;
}
constexpr Member contact_state[] = {{"number", As::text, 0, 256}, {"state", As::text, 0, 15}};
constexpr Parameter states_added[] = {{"body", As::text}, {"contacts", As::uint32, contact_state, true}};

constexpr FromParameter account = param1("sip_account_id");

constexpr CallEventEntry texts[] = {
    as_text(events::call_back_request, MembersOf<CALL_S_ACB_CALL_INFO>{request_members},
            {.add = add_number<CALL_S_ACB_CALL_INFO>}),
    as_text(events::call_back_timeout, MembersOf<call_s_ipt_data>{timeout_members},
            {.add = add_number<call_s_ipt_data>, .added = number_added}),
    as_text(CALL_E_EVT_CONTACT_STATUS_CHANGE, {.parameters = {account, param2("num")}, .text = "data"}),
    as_text(CALL_E_EVT_CONTACTINCRE_STATUS_CHANGE, {.parameters = {account}, .text = "data"}),
    as_text(CALL_E_EVT_CONTACT_INFO, MembersOf<CALL_S_CONTACT_INFO>{contact_members}, {.parameters = {account}}),
    as_text(CALL_E_EVT_PHONE_SETTING_STATUS_CHANGE, {.parameters = {account, param2("contact_status")}}),
    as_text(events::online_state,
            {.parameters = {account, param2("send_num")}, .add = add_states, .added = states_added}),
    as_text(events::online_state_subscribed, {.parameters = {account, param2("result")}}),
};

}  // namespace

constinit const std::span<const CallEventEntry> contact_event_rows = texts;

}  // namespace zan
