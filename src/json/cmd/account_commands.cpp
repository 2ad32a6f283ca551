// Commands about accounts: how they register, and what is known of them and their servers.

#include "json/cmd/command_rows.h"
#include "zan_call/accounts.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

constexpr Member account_members[] = {
    MEMBER("sip_accountid", CALL_S_SIPACCOUNT_INFO, ulSipAccountID),
    SIGNED_MEMBER("reg_state", CALL_S_SIPACCOUNT_INFO, enRegState),
    MEMBER("reason_code", CALL_S_SIPACCOUNT_INFO, ulReasonCode),
    MEMBER("nonstd_reason", CALL_S_SIPACCOUNT_INFO, ulNonStdReason),
    MEMBER("user_num", CALL_S_SIPACCOUNT_INFO, acUserNum),
    MEMBER("tel_num", CALL_S_SIPACCOUNT_INFO, acTelNum),
    MEMBER("server", CALL_S_SIPACCOUNT_INFO, acServer),
};

void get_account_info(const Command& command) {
    std::array<CALL_S_SIPACCOUNT_INFO, 24> accounts{};
    uint32_t count = std::min<uint32_t>(U<"count">::read(command.param()), accounts.size());
    const uint32_t result = zan_call_get_account_info(accounts.data(), &count);
    Json::Value param;
    param["count"] = count;
    write_members(param, account_members, accounts.data());
    command.reply_data(result, std::move(param));
}

void get_calls_of_account(const Command& command) {
    std::array<uint32_t, 24> calls{};
    uint32_t count = calls.size();
    const uint32_t result = zan_call_get_account_callids(U<"account_id">::read(command.param()), calls.data(), &count);
    Json::Value param;
    param["call_ids"] = Json::Value();
    for (uint32_t i = 0; result == 0 && i < count; ++i) param["call_ids"].append(calls[i]);
    command.reply(result, std::move(param));
}

constexpr Member address_members[] = {
    MEMBER("sipaddress", CALL_S_SERVER_ADDR, address),
    SIGNED_MEMBER("iport", CALL_S_SERVER_ADDR, port),
};

void get_server_addresses(const Command& command) {
    const uint32_t account = U<"account_id">::read(command.param());
    std::array<CALL_S_SERVER_ADDR, 10> addresses{};
    uint32_t count = std::min<uint32_t>(U<"addr_num">::read(command.param()), addresses.size());
    const uint32_t result = zan_call_get_sipserver_addrlist(account, &count, addresses.data());
    Json::Value param;
    param["addr_num"] = count;
    param["array"] = Json::Value();
    for (uint32_t i = 0; i < count; ++i)
        write_members(param["array"].append(Json::Value()), address_members, &addresses[i]);
    command.reply_data(result, std::move(param));
}

constexpr Member current_server[] = {
    MEMBER("currentregaddress", call_s_current_sipserver, currentregaddress),
    MEMBER("currentregport", call_s_current_sipserver, currentregport),
    MEMBER("currentproxyaddress", call_s_current_sipserver, currentproxyaddress),
    MEMBER("currentproxyport", call_s_current_sipserver, currentproxyport),
};

constexpr Member registered_server[] = {
    MEMBER("server_address", CALL_S_REGISTERED_SERVER, address),
    MEMBER("server_port", CALL_S_REGISTERED_SERVER, port),
};

constexpr Member register_mode[] = {
    MEMBER("protocol", CALL_S_REGISTER_MODE, protocol),
    MEMBER("regist_type", CALL_S_REGISTER_MODE, register_type),
};

constexpr Member user_name[] = {
    MEMBER("accountid", call_s_account_user_name, account_id),
    MEMBER("username", call_s_account_user_name, user_name),
};

// A request brings one name, whatever count it gives.
uint32_t set_user_name(const call_s_account_user_name* name, uint32_t count) {
    return count > 1 ? uint32_t{CALL_E_ERR_PARAM_ERROR} : zan_call_set_user_name(name, count);
}

constexpr JsonCmdEntry rows[] = {
    {116, "zan_call_get_sipserver_link_status", plain<zan_call_get_sipserver_link_status, U<"server_index">>},
    {117,
     "zan_call_get_account_info",
     {get_account_info, names<U<"count">>, joined<answers<Out<"count">>, keys<account_members>>}},
    {118, "zan_call_get_account_callids", {get_calls_of_account, names<U<"account_id">>, answers<List<"call_ids">>}},
    {146, "zan_call_get_sipserver_info",
     rereading<zan_call_get_sipserver_info, U<"callid">,
               InOutR<"call_s_current_sipserver", call_s_current_sipserver, current_server>>},
    {147,
     "zan_call_get_sipserver_addrlist",
     {get_server_addresses, names<U<"account_id">, U<"addr_num">>,
      answers<Out<"addr_num">, List<"array", address_members>>}},
    {286, "zan_call_stop_refreshregister", plain<zan_call_stop_refreshregister, S<"number">>},
    {287, "zan_call_start_refreshregister", plain<zan_call_start_refreshregister, S<"number">>},
    {298, "zan_call_set_user_name",
     plain<set_user_name, R<"call_s_account_user_name", call_s_account_user_name, user_name>, U<"data_num">>},
    {302, "zan_call_get_registered_server",
     telling<zan_call_get_registered_server, U<"sipaccountid">,
             OutR<"status", CALL_S_REGISTERED_SERVER, registered_server>>},
    {308, "zan_call_start_H323_stack", plain<zan_call_start_H323_stack>},
    {309, "zan_call_register_with_protocol",
     plain<zan_call_register_with_protocol, S<"number">, S<"name">, S<"password">,
           R<"regist_mode", CALL_S_REGISTER_MODE, register_mode>>},
    {310, "zan_call_deregister_with_protocol", plain<zan_call_deregister_with_protocol, U<"protocol">>},
    {311, "zan_call_deregister_advance", plain<zan_call_deregister_advance, U<"accountid">, U<"protocol">>},
};

}  // namespace

constinit const std::span<const JsonCmdEntry> account_commands = rows;

}  // namespace zan
