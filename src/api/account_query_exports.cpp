// Accounts, their calls and their servers.

#include <arpa/inet.h>

#include <algorithm>
#include <array>
#include <bit>

#include "accounts/registration.h"
#include "adapters/protocol/local_network.h"
#include "adapters/protocol/protocol_adapter.h"
#include "calls/call_table.h"
#include "common/log.h"
#include "common/text.h"
#include "config/config_readers.h"
#include "service/client_work.h"
#include "zan_call/accounts.h"
#include "zan_call/config.h"

using namespace zan;

namespace {

template <typename T, size_t room>
struct List {
    std::array<T, room> rows;
    uint32_t count;
};

// Copies as many rows as there are and as fit, and says how many that were.
template <typename T, size_t room>
void copy_rows(const List<T, room>& found, T* rows, uint32_t* count) {
    if (*count < found.count) LOG_WARNING("count too small, %u, need:%u ", *count, found.count);
    *count = std::min(*count, found.count);
    std::copy_n(found.rows.begin(), *count, rows);
}

using Accounts = List<CALL_S_SIPACCOUNT_INFO, account_count>;

Result get_accounts(Accounts* accounts) {
    uint32_t count = account_count;
    const uint32_t result = get_all_account_infos(accounts->rows.data(), &count);
    accounts->count = result == 0 ? count : 0;
    return result;
}

using Calls = List<uint32_t, max_call_count>;

uint32_t get_calls(uint32_t account, Calls* calls) {
    calls->count = max_call_count;
    return get_calls_of_account(account, calls->rows.data(), &calls->count);
}

Result get_account_of_call(uint32_t call_id, uint32_t* account) {
    const FoundCall call = look_up(call_id);
    if (call) *account = call->account;
    return call.error;
}

// ---- Servers

using ServerAddresses = List<CALL_S_SERVER_ADDR, 10>;
using RegistrarAddresses = List<CALL_S_REGSERVER_ADDR, 10>;

Result get_servers(uint32_t account, ServerAddresses* servers) {
    SipCurrentServer current;
    logged(sip::get_current_server(account, &current));
    std::array<IpAddress, 10> addresses;
    const uint32_t result = signalling::get_addresses(account, Protocol::sip, addresses.data(), &servers->count);
    for (uint32_t i = 0; i < servers->count; ++i) {
        auto& text = servers->rows[i].address;
        inet_ntop(addresses[i].family == 0 ? AF_INET : AF_INET6, addresses[i].address, text, sizeof text);
        servers->rows[i].port = current.port;
    }
    return result;
}

Result get_registrars(uint32_t account, Protocol protocol, RegistrarAddresses* servers) {
    std::array<IpAddress, 10> addresses;
    const uint32_t result = signalling::get_addresses(account, protocol, addresses.data(), &servers->count);
    servers->rows = std::bit_cast<decltype(servers->rows)>(addresses);
    return result;
}

// For an account, or for the account of a call.
Result get_current_server(uint32_t id, call_s_current_sipserver* record) {
    const Call* call = find_call(id);
    SipCurrentServer server;
    const uint32_t result = sip::get_current_server(call ? call->account : id, &server);
    if (result != 0) return result;
    copy_text(record->currentregaddress, text_of(server.address));
    record->currentregport = server.port;
    return 0;
}

}  // namespace

uint32_t zan_call_get_account_info(CALL_S_SIPACCOUNT_INFO* accountinfo, uint32_t* count) {
    if (!accountinfo || !count) {
        LOG_ERROR("Invalid param, count or accountinfo NULL !");
        return CALL_E_ERR_PARAM_ERROR;
    }
    Accounts found{};
    const uint32_t result = run<get_accounts, 6000>(&found);
    copy_rows(found, accountinfo, count);
    return with_call_codes(result);
}

uint32_t zan_call_get_account_callids(uint32_t accountid, uint32_t* callids, uint32_t* count) {
    if (!callids || !count) return CALL_E_ERR_PARAM_ERROR;
    Calls calls{};
    if (run<get_calls>(accountid, &calls) != 0) {
        LOG_ERROR("call_Msg_SynSend CALL_E_MSG_GET_SIPACCOUNT_CALLS fail");
        return CALL_E_ERR_MESSAGE_ERROR;
    }
    // All or nothing
    if (calls.count > *count) return CALL_E_ERR_PARAM_ERROR;
    copy_rows(calls, callids, count);
    return 0;
}

uint32_t zan_call_get_account_index(uint32_t callid, uint32_t* accountid) {
    if (!accountid) return CALL_E_ERR_PARAM_ERROR;
    uint32_t account = 0;
    if (run<get_account_of_call>(callid, &account) != 0) {
        LOG_ERROR("call_Msg_SynSend CALL_E_MSG_GET_ACCOUNTID fail");
        return CALL_E_ERR_MESSAGE_ERROR;
    }
    *accountid = account;
    return 0;
}

uint32_t zan_call_get_sipserver_addrlist(uint32_t accountid, uint32_t* count, CALL_S_SERVER_ADDR* servers) {
    if (!count || !servers) {
        LOG_ERROR("Invalid param, addrnum or sipaddrinfo NULL !");
        return CALL_E_ERR_PARAM_ERROR;
    }
    ServerAddresses found{};
    const uint32_t result = run<get_servers>(accountid, &found);
    copy_rows(found, servers, count);
    return with_call_codes(result);
}

uint32_t zan_call_get_regserver_addrlist(uint32_t first, uint32_t second, uint32_t* count,
                                         CALL_S_REGSERVER_ADDR* servers) {
    if (!count || !servers) {
        LOG_ERROR("Invalid param, addrnum or sipaddrinfo NULL !");
        return CALL_E_ERR_PARAM_ERROR;
    }
    RegistrarAddresses found{};
    const uint32_t result = run<get_registrars>(second, Protocol{first}, &found);
    copy_rows(found, servers, count);
    return with_call_codes(result);
}

uint32_t zan_call_get_registered_server(uint32_t accountid, CALL_S_REGISTERED_SERVER* server) {
    if (!server) return CALL_E_ERR_PARAM_ERROR;
    CALL_S_SERVER_ADDR first{};
    uint32_t count = 1;
    if (const uint32_t result = zan_call_get_sipserver_addrlist(accountid, &count, &first)) {
        LOG_ERROR("get register server failed!");
        return result;
    }
    copy_text(server->address, text_of(first.address));
    server->port = first.port;
    return 0;
}

uint32_t zan_call_get_sipserver_info(uint32_t callid, call_s_current_sipserver* server) {
    return run<get_current_server>(callid, server);
}

uint32_t zan_call_get_sipserver_link_status(uint8_t server) { return run<server_link_state>(server); }

uint32_t zan_call_get_no_use_account_id(uint32_t protocol) { return run<config::unused_account>(Protocol{protocol}); }

uint32_t zan_call_release_account_by_id(uint32_t accountid, uint32_t protocol) {
    return run<give_account_back>(accountid, Protocol{protocol});
}

uint32_t zan_call_set_enable_muti_used(uint32_t enable) { return run<config::set_several_users>(enable); }
uint32_t zan_call_is_support_muti_use() { return run<config::has_several_users>(); }
uint32_t zan_call_stop_local_server() { return run<stop_listening>(); }

static uint32_t name_users(std::span<const call_s_account_user_name> names) {
    std::vector<config::AccountUserName> users;
    for (const call_s_account_user_name& name : names) users.push_back(std::bit_cast<config::AccountUserName>(name));
    return config::set_user_names(users.data(), static_cast<uint32_t>(users.size()));
}

uint32_t zan_call_set_user_name(const call_s_account_user_name* names, uint32_t count) {
    return run_later<name_users>({count ? names : nullptr, count});
}

static uint32_t enable_ipaddr_call(uint32_t enable) { return zan_call_set_cfg(CALL_D_CFG_CALL_IPCALL_ENABLE, &enable); }

uint32_t zan_call_enable_ipaddr_call() { return enable_ipaddr_call(1); }
uint32_t zan_call_disable_ipaddr_call() { return enable_ipaddr_call(0); }
