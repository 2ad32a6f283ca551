// A client logs accounts in and out, asks how they are, and subscribes to what their servers know.

#include <arpa/inet.h>

#include <array>
#include <vector>

#include "accounts/registration.h"
#include "accounts/shared_lines.h"
#include "accounts/subscriptions.h"
#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_table.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "portal/conference_lists.h"
#include "portal/portal.h"
#include "service/requests/request_rows.h"
#include "service_rights/right_store.h"
#include "service_rights/service_rights.h"
#include "voicemail/voicemail.h"
#include "zan_call/accounts.h"
#include "zan_call/event_ids.h"

namespace zan {
namespace {

// ---- In and out

void register_account(Request& request) {
    const uint32_t account = request.p1(), protocol = request.p2();
    if (protocol == protocol_sip) sip::clear_dns_cache();
    const uint32_t result = log_account_in(account, protocol);
    if (result != 0) {
        LOG_ERROR("account[%u] register failed: %#x, protocol:%u", account, result, protocol);
        if (protocol == protocol_sip) tell_sip_registration_state(account, unregistered, result);
        if (protocol == protocol_h323) tell_h323_registration_state(account, unregistered, result, 0);
    }
    request.reply(result);
}

void deregister_account(Request& request) {
    const uint32_t account = request.p1(), force = request.p2(), protocol = request.p3();
    const uint32_t result = log_account_out(account, protocol, force);
    if (protocol == protocol_sip && account == 0) set_login_state(0);
    request.reply(result);
}

// Texts stand behind one another, each in a field of the length that comes with them.
const char* field(Request& request, size_t number) {
    const size_t length = request.p1();
    const auto body = request.body();
    const bool is_whole = length > 0 && length <= body.size() / (number + 1) &&
                          text_of(request.text() + number * length, length).size() < length;
    return is_whole ? request.text() + number * length : nullptr;
}

void log_in(Request& request) {
    set_login_state(0);
    request.reply(portal::log_in(0, field(request, 0), field(request, 1), field(request, 2)));
}

void ask_directory(Request& request) {
    set_login_state(0);
    request.reply(portal::ask_for_directory_account(field(request, 0), field(request, 1)));
}

void load_rights(Request& request) { request.reply(portal::load_rights()); }

void cancel_login(Request& request) {
    portal::cancel();
    logged(deregister_after_cancelled_login());
    request.reply(0);
}

// ---- How they are

template <typename Record>
void reply_list(Request& request, uint32_t result, const Record* records, uint32_t count) {
    request.reply(result, count, 0, 0, std::as_bytes(std::span(records, count)));
}

void get_accounts(Request& request) {
    std::vector<CALL_S_SIPACCOUNT_INFO> accounts(account_count);
    uint32_t count = account_count;
    const uint32_t result = get_all_account_infos(accounts.data(), &count);
    reply_list(request, result, accounts.data(), result == 0 ? count : 0);
}

void get_calls_of_account(Request& request) {
    std::array<uint32_t, max_call_count> calls{};
    uint32_t count = max_call_count;
    const uint32_t result = zan::get_calls_of_account(request.p1(), calls.data(), &count);
    request.reply(result, count, 0, 0, std::as_bytes(std::span(calls)));
}

void get_server_link_state(Request& request) { request.reply(server_link_state(request.p1() & 0xFF)); }

// For an account, or for the account of a call.
void get_current_server(Request& request) {
    const Call* call = find_call(request.p1());
    const uint32_t account = call ? call->account : request.p1();
    SipCurrentServer server;
    call_s_current_sipserver record{};
    const uint32_t result = sip::get_current_server(account, &server);
    if (result == 0) {
        copy_text(record.currentregaddress, text_of(server.address));
        record.currentregport = server.port;
    }
    request.reply_record(result, record);
}

void get_server_addresses(Request& request) {
    std::array<IpAddress, 10> addresses;
    std::array<CALL_S_SERVER_ADDR, 10> records{};
    uint32_t count = 0;
    const uint32_t result = signalling::get_addresses(request.p1(), protocol_sip, addresses.data(), &count);
    for (uint32_t i = 0; i < count; ++i)
        inet_ntop(addresses[i].family == 0 ? AF_INET : AF_INET6, addresses[i].address, records[i].address,
                  sizeof(records[i].address));
    reply_list(request, result, records.data(), count);
}

void get_registrar_addresses(Request& request) {
    static_assert(sizeof(IpAddress) == sizeof(CALL_S_REGSERVER_ADDR));
    std::array<IpAddress, 10> addresses;
    uint32_t count = 0;
    const uint32_t result = signalling::get_addresses(request.p1(), request.p2(), addresses.data(), &count);
    reply_list(request, result, addresses.data(), count);
}

// ---- What servers know

template <uint32_t event>
void ask_once(Request& request) {
    request.reply(zan::subscribe(request.p1(), event, signalling::by_info));
}

void subscribe(Request& request) {
    request.reply(zan::subscribe(request.p1(), request.p2(), signalling::by_subscribe));
}

void unsubscribe(Request& request) { request.reply(zan::unsubscribe(request.p1(), request.p2(), 0)); }

void echo(Request& request) { request.reply(0, request.p1(), request.p2(), request.p3(), request.body()); }

constexpr RequestRow rows[] = {
    {CALL_E_MSG_REGISTER_ACCOUNT, register_account},
    {CALL_E_MSG_DEREGISTER_ACCOUNT, deregister_account},
    {CALL_E_MSG_AUTHORITH_SIPACCOUNT, log_in},
    {CALL_E_MSG_AD_AUTHORIZE_ACCOUNT, ask_directory},
    {CALL_E_MSG_RELOAD_SERVEICE_RIGHT, load_rights},
    {CALL_E_MSG_CANCELLOGIN, cancel_login},
    {CALL_E_MSG_STOP_REFRESHREGISTER_SIPACCOUNT, answer<stop_refreshing_registration>},
    {CALL_E_MSG_START_REFRESHREGISTER_SIPACCOUNT, answer<start_refreshing_registration>},

    {CALL_E_MSG_GET_SIPACCOUNT_INFO, get_accounts},
    {CALL_E_MSG_GET_SIPACCOUNT_CALLS, get_calls_of_account},
    {CALL_E_MSG_GET_SIPSERVER_LINKSTATE, get_server_link_state},
    {CALL_E_MSG_GET_CURRENT_SIPSERVER, get_current_server},
    {CALL_E_MSG_GET_ADDR_LIST, get_server_addresses},
    {CALL_E_MSG_GET_REGADDR_LIST, get_registrar_addresses},

    {CALL_E_MSG_SUBSCRIBE_ONLINE, subscribe},
    {CALL_E_MSG_UNSUBSCRIBE_ONLINE, unsubscribe},
    {CALL_E_MSG_GETVMR, ask_once<signalling::event_meeting_room>},
    {CALL_E_MSG_GET_CONF_LIST, ask_once<signalling::event_conference_list>},
    {CALL_E_MSG_GET_CONTACT_STATUS, echo},
    {CALL_E_MSG_SUBSCRIBE_CONTACT, answer<watch_contact>},
    {CALL_E_MSG_UNSUBSCRIBE_CONTACT, answer<forget_contact>},
    {CALL_E_MSG_CONTACT_REMOVED_IND, answer<forget_contact>},
    {CALL_E_MSG_SUBSCRIBE_CALLBACK, answer<wait_for_callee>},
    {CALL_E_MSG_UNSUBSCRIBE_CALLBACK, answer<give_callee_up>},

    {CALL_E_MSG_SHARELINE_SUB, answer<subscribe_to_shared_lines>},
    {CALL_E_MSG_SHARELINE_UNSUB, answer<unsubscribe_from_shared_lines>},

    {CALL_E_MSG_GET_SERVEICE_RIGHT, answer_record<config::get_service_rights, call_s_serviceright_cfg>},
    {CALL_E_MSG_UPDATE_SERVEICE_RIGHT, answer<update_rights>},
    {CALL_E_MSG_VVM_DOWNLOAD_MESSAGE, answer<voicemail::list>},
    {CALL_E_MSG_VVM_FORWARD_MESSAGE, answer<voicemail::forward>},
    {CALL_E_MSG_VVM_DELETE_MESSAGE, answer<voicemail::remove>},
    {CALL_E_MSG_GET_CALL_QUERY_CONF_LIST, answer<portal::fetch_conferences>},
    {CALL_E_MSG_GET_CALL_QUERY_CONF_LIST_ALL, answer<portal::fetch_all_conferences>},
    {CALL_E_MSG_SET_SERVEICE_REGISTER, answer<remember_feature_state>},
};

}  // namespace

constinit const std::span<const RequestRow> account_requests = rows;

}  // namespace zan
