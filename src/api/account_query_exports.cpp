// Accounts, their calls and their servers.

#include "api/request_frame.h"
#include "common/log.h"
#include "common/text.h"
#include "zan_call/accounts.h"
#include "zan_call/config.h"

using namespace zan;
using namespace std::chrono_literals;

constexpr uint32_t most_calls = 24;

// Copies as many rows as there are and as fit, and says how many that were.
template <typename T>
static void copy_rows(const Answer& answer, T* rows, uint32_t* count) {
    const size_t sent = std::min<size_t>(answer.message.p1(), answer.data().size() / sizeof(T));
    if (*count < sent) LOG_WARNING("count too small, %u, need:%zu ", *count, sent);
    *count = static_cast<uint32_t>(std::min<size_t>(*count, sent));
    answer.copy_to(rows, *count);
}

uint32_t zan_call_get_account_info(CALL_S_SIPACCOUNT_INFO* accountinfo, uint32_t* count) {
    if (!accountinfo || !count) {
        LOG_ERROR("Invalid param, count or accountinfo NULL !");
        return CALL_E_ERR_PARAM_ERROR;
    }
    const Answer answer = request(CALL_E_MSG_GET_SIPACCOUNT_INFO, {}, {}, 6000ms);
    if (answer.came())
        copy_rows(answer, accountinfo, count);
    else
        *count = 0;
    return answer.call_result();
}

uint32_t zan_call_get_account_callids(uint32_t accountid, uint32_t* callids, uint32_t* count) {
    if (!callids || !count) return CALL_E_ERR_PARAM_ERROR;
    const Answer answer = request(CALL_E_MSG_GET_SIPACCOUNT_CALLS, {accountid});
    if (answer.result != 0) {
        LOG_ERROR("call_Msg_SynSend CALL_E_MSG_GET_SIPACCOUNT_CALLS fail");
        return CALL_E_ERR_MESSAGE_ERROR;
    }
    // All or nothing
    const uint32_t calls = answer.message.p1();
    if (calls <= most_calls && calls <= *count) copy_rows(answer, callids, count);
    return 0;
}

uint32_t zan_call_get_account_index(uint32_t callid, uint32_t* accountid) {
    if (!accountid) return CALL_E_ERR_PARAM_ERROR;
    const Answer answer = request(CALL_E_MSG_GET_ACCOUNTID, {callid});
    if (answer.result != 0) {
        LOG_ERROR("call_Msg_SynSend CALL_E_MSG_GET_ACCOUNTID fail");
        return CALL_E_ERR_MESSAGE_ERROR;
    }
    *accountid = answer.message.p1();
    return 0;
}

template <typename T>
static uint32_t get_servers(uint32_t id, Parameters parameters, uint32_t* count, T* servers) {
    if (!count || !servers) {
        LOG_ERROR("Invalid param, addrnum or sipaddrinfo NULL !");
        return CALL_E_ERR_PARAM_ERROR;
    }
    const Answer answer = request(id, parameters);
    if (answer.came()) copy_rows(answer, servers, count);
    return answer.call_result();
}

uint32_t zan_call_get_sipserver_addrlist(uint32_t accountid, uint32_t* count, CALL_S_SERVER_ADDR* servers) {
    return get_servers(CALL_E_MSG_GET_ADDR_LIST, {accountid}, count, servers);
}

uint32_t zan_call_get_regserver_addrlist(uint32_t first, uint32_t second, uint32_t* count,
                                         CALL_S_REGSERVER_ADDR* servers) {
    return get_servers(CALL_E_MSG_GET_REGADDR_LIST, {second, first}, count, servers);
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
    return ask_for(server, CALL_E_MSG_GET_CURRENT_SIPSERVER, {callid});
}

uint32_t zan_call_get_sipserver_link_status(uint8_t server) {
    return ask(CALL_E_MSG_GET_SIPSERVER_LINKSTATE, {server});
}

uint32_t zan_call_get_no_use_account_id(uint32_t protocol) {
    return ask(CALL_E_MSG_GET_NOT_USED_ACCOUNTID, {protocol});
}

uint32_t zan_call_release_account_by_id(uint32_t accountid, uint32_t protocol) {
    return ask(CALL_E_MSG_RELEASE_ACCOUNT_BY_ID, {accountid, protocol});
}

uint32_t zan_call_set_enable_muti_used(uint32_t enable) { return ask(CALL_E_MSG_SET_ENABLE_MUTI_USED, {enable}); }
uint32_t zan_call_is_support_muti_use() { return ask(CALL_E_MSG_GET_IS_MUTI_USER); }
uint32_t zan_call_stop_local_server() { return ask(CALL_E_MSG_STOP_LOCAL_SERVER); }

uint32_t zan_call_set_user_name(const call_s_account_user_name* names, uint32_t count) {
    return post(CALL_E_MSG_SET_ACCOUNT_USERNAME, {count}, rows(count ? names : nullptr, count));
}

static uint32_t enable_ipaddr_call(uint32_t enable) { return zan_call_set_cfg(CALL_D_CFG_CALL_IPCALL_ENABLE, &enable); }

uint32_t zan_call_enable_ipaddr_call() { return enable_ipaddr_call(1); }
uint32_t zan_call_disable_ipaddr_call() { return enable_ipaddr_call(0); }
