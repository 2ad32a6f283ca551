// Commands for the services of an account: its rights, its voice messages, what is switched for all accounts.

#include "common/text.h"
#include "json/cmd/command_rows.h"
#include "zan_call/accounts.h"
#include "zan_call/config_records.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

// ---- Rights

constexpr Member right_members[] = {
    MEMBER("right", call_s_service_info, right),
    MEMBER("register", call_s_service_info, registered),
    MEMBER("activeaccesscode", call_s_service_info, activeaccesscode),
    MEMBER("deactiveaccesscode", call_s_service_info, deactiveaccesscode),
};

constexpr Member parameter_members[] = {
    MEMBER("callforwardunconditionnum", call_s_service_param, callforwardunconditionnum),
    MEMBER("callforwardonbusynum", call_s_service_param, callforwardonbusynum),
    MEMBER("callforwardnoreplynum", call_s_service_param, callforwardnoreplynum),
    MEMBER("callforwardofflinenum", call_s_service_param, callforwardofflinenum),
    MEMBER("voicemailgetnum", call_s_service_param, voicemailgetnum),
    MEMBER("turnphonenum", call_s_service_param, turnphonenum),
    MEMBER("turnmobilenum", call_s_service_param, turnmobilenum),
    MEMBER("eaddrsearchtype", call_s_service_param, eaddrsearchtype),
    MEMBER("abbrdial", call_s_service_param, abbrdial),
    MEMBER("voicemailsupporttype", call_s_service_param, voicemailsupporttype),
    MEMBER("voicemailnumber", call_s_service_param, voicemailnumber),
    MEMBER("voicemailspin", call_s_service_param, voicemailspin),
    MEMBER("vvmhttpssupport", call_s_service_param, vvmhttpssupport),
    MEMBER("calllimittype", call_s_service_param, calllimittype),
    MEMBER("calllimitcode", call_s_service_param, calllimitcode),
    MEMBER("hotlineenable", call_s_service_param, hotlineenable),
    MEMBER("hotlinenumber", call_s_service_param, hotlinenumber),
    MEMBER("hotlinedelaytime", call_s_service_param, hotlinedelaytime),
    MEMBER("hotlinetype", call_s_service_param, hotlinetype),
    MEMBER("ischangecfunum", call_s_service_param, ischangecfunum),
};

// Which of the rights "call_s_service_info" is about; a request without "type" speaks of none.
call_s_service_info* named_right(const Json::Value& param, call_s_serviceright_cfg& rights) {
    const Json::Value& type = member_of(param, "type");
    return type.isNull() ? nullptr : &rights.rights[type.asUInt()];
}

bool names_no_right(const Json::Value& param) {
    const Json::Value& type = member_of(param, "type");
    return !type.isNull() && type.asUInt() >= CALL_E_SERVICE_RIGHT_TYPE_BUTT;
}

void update_rights(const Command& command) {
    const Json::Value& param = command.param();
    const uint32_t account = U<"accountid">::read(param);
    if (names_no_right(param)) return command.reply(CALL_E_ERR_PARAM_ERROR);
    call_s_service_info info{};
    read_members(param["call_s_service_info"], right_members, &info);
    call_s_service_param parameters{};
    const Json::Value& numbers = param["call_s_serviceright_cfg"];
    const bool speaks_of_numbers = !numbers.isNull();
    if (speaks_of_numbers) read_members(numbers["serviceparam"], parameter_members, &parameters);
    const char* intercom = speaks_of_numbers ? S<"intercomnum">::read(numbers) : "";

    // A request speaks of one right, and of the numbers if it likes: all others stay.
    call_s_serviceright_cfg rights{};
    if (const uint32_t result = zan_call_get_serviceright(account, &rights)) return command.reply(result);
    if (call_s_service_info* right = named_right(param, rights)) *right = info;
    if (!speaks_of_numbers) return command.reply(zan_call_update_serviceright(account, &rights));
    // Clients that read the rights before get no PIN: without one the known one stays.
    if (!parameters.voicemailspin[0])
        std::copy_n(rights.param.voicemailspin, sizeof(parameters.voicemailspin), parameters.voicemailspin);
    parameters.linkageflag = rights.param.linkageflag;
    copy_text(parameters.linkagebindnum, text_of(rights.param.linkagebindnum));
    rights.param = parameters;
    put_text(rights.intercomnum, sizeof(rights.intercomnum), intercom);
    command.reply(zan_call_update_serviceright(account, &rights));
}

void get_rights(const Command& command) {
    if (names_no_right(command.param())) return command.reply_data(CALL_E_ERR_PARAM_ERROR, {});
    call_s_serviceright_cfg rights{};
    const uint32_t result = zan_call_get_serviceright(U<"accountid">::read(command.param()), &rights);
    rights.param.voicemailspin[0] = 0;  // enciphered, and of no use to a client
    const call_s_service_info unnamed{};
    const call_s_service_info* right = named_right(command.param(), rights);

    Json::Value param;
    write_members(param["call_s_service_info"], right_members, right ? right : &unnamed);
    write_members(param["call_s_service_param"], parameter_members, &rights.param);
    param["call_s_serviceright"]["intercomnum"] = std::string(text_of(rights.intercomnum));
    command.reply_data(result, std::move(param));
}

// ---- Voice messages

constexpr Member list_members[] = {
    MEMBER("sipaccountid", call_s_vvm_query_msg, account_id),
    MEMBER("pagelimit", call_s_vvm_query_msg, page_limit),
    MEMBER("ordertype", call_s_vvm_query_msg, order_type),
    MEMBER("prevmsgid", call_s_vvm_query_msg, previous_message_id),
};
constexpr Member forward_members[] = {
    MEMBER("sipaccountid", call_s_vvm_fwd_msg, account_id),
    MEMBER("msgid", call_s_vvm_fwd_msg, message_id),
    MEMBER("dstnum", call_s_vvm_fwd_msg, number),
};
constexpr Member delete_members[] = {
    MEMBER("sipaccountid", call_s_vvm_del_msg, account_id),
    MEMBER("isdelallmsg", call_s_vvm_del_msg, delete_all),
    MEMBER("msgid", call_s_vvm_del_msg, message_id),
};

constexpr Parameter rights_read[] = {
    {"accountid"},
    {"type"},
    {"call_s_service_info", As::uint32, right_members},
    {"call_s_serviceright_cfg.serviceparam", As::uint32, parameter_members},
    {"call_s_serviceright_cfg.intercomnum", As::text},
};
constexpr Parameter rights_answered[] = {
    {"call_s_service_info", As::uint32, right_members},
    {"call_s_service_param", As::uint32, parameter_members},
    {"call_s_serviceright.intercomnum", As::text},
};

using Account = U<"accountid">;

constexpr JsonCmdEntry rows[] = {
    {158, "zan_call_update_serviceright", {update_rights, rights_read}},
    {160, "zan_call_get_serviceright", {get_rights, names<Account, U<"type">>, rights_answered}},

    {181, "zan_call_VVM_listen", plain<zan_call_VVM_listen, U<"callid">, S<"callee_number">>},
    {182, "zan_call_VVM_query",
     plain<zan_call_VVM_query, R<"call_s_vvm_query_msg", call_s_vvm_query_msg, list_members>>},
    {183, "zan_call_VVM_forward",
     plain<zan_call_VVM_forward, R<"call_s_vvm_fwd_msg", call_s_vvm_fwd_msg, forward_members>>},
    {184, "zan_call_VVM_delete",
     plain<zan_call_VVM_delete, R<"call_s_vvm_del_msg", call_s_vvm_del_msg, delete_members>>},
    {185, "zan_call_VVM_pausal", plain<zan_call_VVM_pausal, U<"callid">>},
    {186, "zan_call_VVM_fast_forward", plain<zan_call_VVM_fast_forward, U<"callid">>},
    {187, "zan_call_VVM_rewind", plain<zan_call_VVM_rewind, U<"callid">>},

    {193, "zan_call_set_DICF_switct", plain<zan_call_set_DICF_switct, Account, U<"switches">>},
    {194, "zan_call_set_all_account_DND_off", plain<zan_call_set_all_account_DND_off>},
    {195, "zan_call_set_all_account_DND_on", plain<zan_call_set_all_account_DND_on>},
    {196, "zan_call_set_all_account_absent_on", plain<zan_call_set_all_account_absent_on>},
    {197, "zan_call_set_all_account_absent_off", plain<zan_call_set_all_account_absent_off>},
    {198, "zan_call_set_MCID", plain<zan_call_set_MCID, Account>},
    {215, "zan_call_set_absent_for_account", plain<zan_call_set_absent_for_account, Account>},
    {216, "zan_call_cancel_absent_for_account", plain<zan_call_cancel_absent_for_account, Account>},
    {217, "zan_call_publish_setting_status", plain<zan_call_publish_setting_status, U<"account_id">, U<"status_type">>},
    {280, "zan_call_switch_DND_type", plain<zan_call_switch_DND_type, U<"DNDtype">, U<"localDNDtype">>, not_served},
};

}  // namespace

constinit const std::span<const JsonCmdEntry> account_service_commands = rows;

}  // namespace zan
