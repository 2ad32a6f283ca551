// Commands for conferences, on a server and on this machine.

#include <string>
#include <vector>

#include "json/base/local_conference_members.h"
#include "json/cmd/command_rows.h"
#include "messages/call_message.h"
#include "zan_call/conferences.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

using Conference = U<"conference_id">;
using ConfId = U<"confid">;

// ---- Replies that carry ids

// Asks for a conference and the call that leads to it. Their ids begin as the request names them.
template <auto function, Key conference_key, Key call_key>
void create(const Command& command, uint32_t conference, uint32_t call, auto... arguments) {
    const uint32_t result = function(arguments..., &conference, &call);
    Json::Value ids;
    ids[conference_key.text] = conference;
    ids[call_key.text] = call;
    command.reply_data(result, std::move(ids));
}

void create_conference(const Command& command) {
    constexpr auto make = [](const char* group_uri, uint32_t* conference, uint32_t* call) {
        return zan_call_serverconf_create(conference, call, group_uri);
    };
    create<make, "conference_id", "call_id">(command, 0, 0, S<"group_uri">::read(command.param()));
}

void create_id(const Command& command) {
    const uint32_t conference = ConfId::read(command.param()), call = U<"callid">::read(command.param());
    create<zan_call_serverconf_create_confid, "confid", "callid">(command, conference, call);
}

void create_id_of_account(const Command& command) {
    const Json::Value& param = command.param();
    const uint32_t account = U<"accountid">::read(param), from_call = U<"incallid">::read(param);
    const uint32_t conference = ConfId::read(param), call = U<"outcallid">::read(param);
    create<zan_call_serverconf_create_confid_ex, "confid", "outcallid">(command, conference, call, account, from_call);
}

void add_data_to_call(const Command& command) {
    constexpr auto make = [](uint32_t peer_call, const char* group_uri, uint32_t* conference, uint32_t* call) {
        return zan_call_serverconf_p2p_transferto_dataconf(conference, call, peer_call, group_uri);
    };
    const uint32_t peer_call = U<"p2p_call_id">::read(command.param());
    create<make, "conf_id", "call_id">(command, 0, 0, peer_call, S<"group_uri">::read(command.param()));
}

void reply_with(const Command& command, uint32_t result, const char* key, uint32_t id) {
    Json::Value param;
    param[key] = id;
    command.reply_data(result, std::move(param));
}

void create_from_call(const Command& command) {
    const char* group_uri = S<"group_uri">::read(command.param());
    uint32_t conference = 0;
    const uint32_t result =
        zan_call_serverconf_transferto_conf_non_refer(U<"call_id">::read(command.param()), &conference, group_uri);
    reply_with(command, result, "conf_id", conference);
}

void enter(const Command& command) {
    uint32_t call = 0;
    const uint32_t result = zan_call_serverconf_access_reservedconf(&call, S<"access_code">::read(command.param()));
    reply_with(command, result, "call_id", call);
}

constexpr Member entrance_members[] = {
    MEMBER("confid", CALL_S_CONF_PARAM, confid),
    MEMBER("access_code", CALL_S_CONF_PARAM, access_number),
    MEMBER("conf_paswd", CALL_S_CONF_PARAM, confpwd),
};

void enter_with_password(const Command& command) {
    CALL_S_CONF_PARAM entrance{};
    read_members(command.param()["pstconfparam"], entrance_members, &entrance);
    uint32_t call = 0;
    const uint32_t result =
        zan_call_serverconf_access_reservedconf_ex(&call, U<"call_type">::read(command.param()), &entrance);
    reply_with(command, result, "callID", call);
}

// ---- Lists of numbers

// What the service can be told at once; false after a refusal.
bool fits(const Command& command, uint32_t count, uint32_t size) {
    constexpr uint32_t longest_number = 256;
    if (count && size && size <= longest_number && count <= longest_body / size) return true;
    command.reply(CALL_E_ERR_PARAM_ERROR);
    return false;
}

void add_members(const Command& command) {
    const Json::Value& param = command.param();
    const uint32_t conference = Conference::read(param), count = U<"count">::read(param);
    const uint32_t size = U<"buffer_length">::read(param);
    const Json::Value& members = param["array"];
    if (members.size() > count) return command.reply(CALL_E_ERR_PARAM_ERROR);
    if (!fits(command, count, size)) return;
    std::vector<char> numbers(size_t{count} * size);
    for (Json::ArrayIndex i = 0; i < members.size(); ++i)
        put_text(&numbers[size_t{i} * size], size, S<"number">::read(members[i]));
    command.reply(zan_call_serverconf_add_attendee(conference, count, numbers.data(), size));
}

// Here the client has padded the numbers itself.
void create_with_paired_phone(const Command& command) {
    const Json::Value& param = command.param();
    const uint32_t conference = ConfId::read(param), count = U<"attendcount">::read(param);
    S<"attendnumber">::read(param);
    std::string numbers = param["attendnumber"].asString();
    const uint32_t size = U<"pernumsize">::read(param);
    if (!fits(command, count, size)) return;
    numbers.resize(size_t{count} * size);
    command.reply(zan_call_create_linkage_conf(conference, count, numbers.data(), size));
}

void get_pass_code(const Command& command) {
    const Json::Value& param = command.param();
    const uint32_t conference = ConfId::read(param);
    const char* before = S<"security_num">::read(param);
    constexpr uint32_t longest_code = 1024;
    std::vector<char> code(std::min(U<"numsize">::read(param), longest_code));
    if (!code.empty()) std::string_view(before).copy(code.data(), code.size() - 1);
    const uint32_t result =
        zan_call_serverconf_get_securitynum(conference, code.data(), static_cast<uint32_t>(code.size()));
    Json::Value reply;
    reply["security_num"] = code.empty() ? "" : code.data();
    command.reply_data(result, std::move(reply));
}

// ---- The conference on this machine

constexpr Member local_members[] = {
    MEMBER("confid", call_s_confer_local_info, confid),
    MEMBER("sipaccountid", call_s_confer_local_info, accountid),
    MEMBER("creatorcallid", call_s_confer_local_info, creator_callid),
    MEMBER("creatorlineid", call_s_confer_local_info, creator_lineid),
    MEMBER("confstate", call_s_confer_local_info, state),
    MEMBER("locconftype", call_s_confer_local_info, type),
};

void get_local_state(const Command& command) {
    const Json::Value& param = command.param();
    call_s_confer_local_info conference{};
    read_members(param["call_s_confer_local_info"], local_members, &conference);
    for (const char* key : {"callid", "ismuted", "talkstate"}) param["call_a_conferee_info"][key].asUInt();
    const uint32_t result = zan_call_localconf_get_conferstate(&conference);
    Json::Value state;
    write_local_conference(state, conference);
    command.reply_data(result, std::move(state));
}

constexpr JsonCmdEntry rows[] = {
    {60, "zan_call_serverconf_create", {create_conference, names<S<"group_uri">>}},
    {61,
     "zan_call_serverconf_add_attendee",
     {add_members, names<Conference, U<"count">, U<"buffer_length">, U<"array">>}},
    {62, "zan_call_serverconf_kick_attendee", plain<zan_call_serverconf_kick_attendee, Conference, S<"number">>},
    {63, "zan_call_serverconf_modify_right",
     plain<zan_call_serverconf_modify_right, Conference, S<"number">, U<"has_right">>},
    {64, "zan_call_serverconf_mute", plain<zan_call_serverconf_mute, Conference, B<"is_mute">>},
    {65, "zan_call_serverconf_lock", plain<zan_call_serverconf_lock, Conference, B<"is_locked">>},
    {66, "zan_call_serverconf_leave", plain<zan_call_serverconf_leave, Conference>},
    {67, "zan_call_serverconf_end", plain<zan_call_serverconf_end, Conference>},
    {68, "zan_call_serverconf_accept", plain<zan_call_serverconf_accept, Conference>},
    {69, "zan_call_serverconf_hold", plain<zan_call_serverconf_hold, Conference>},
    {70, "zan_call_serverconf_unhold", plain<zan_call_serverconf_unhold, Conference>},
    {71, "zan_call_serverconf_transferto_conf", plain<zan_call_serverconf_transferto_conf, Conference, U<"call_id">>},
    {72, "zan_call_serverconf_transferto_conf_non_refer", {create_from_call, names<S<"group_uri">, U<"call_id">>}},
    {73, "zan_call_serverconf_transferto_dataconf", plain<zan_call_serverconf_transferto_dataconf, Conference>},
    {74, "zan_call_serverconf_p2p_transferto_dataconf", {add_data_to_call, names<U<"p2p_call_id">, S<"group_uri">>}},
    {75, "zan_call_serverconf_access_reservedconf", {enter, names<S<"access_code">>}},
    {109,
     "zan_call_serverconf_access_reservedconf_ex",
     {enter_with_password, names<U<"pstconfparam">, U<"call_type">>}},
    {162, "zan_call_serverconf_create_confid", {create_id, names<ConfId, U<"callid">>}},
    {163, "zan_call_serverconf_set_type", plain<zan_call_serverconf_set_type, U<"callid">, U<"type">>},
    {164, "zan_call_serverconf_create_by_confid",
     plain<zan_call_serverconf_create_by_confid, U<"callid">, S<"groupuri">>},
    {165,
     "zan_call_serverconf_create_confid_ex",
     {create_id_of_account, names<U<"accountid">, U<"incallid">, ConfId, U<"outcallid">>}},
    {166, "zan_call_serverconf_accept_with_lineid",
     plain<zan_call_serverconf_accept_with_lineid, U<"callid">, U<"lineid">>},
    {167, "zan_call_serverconf_add_extra_num", plain<zan_call_serverconf_add_extra_num, U<"callid">, S<"number">>},
    {168, "zan_call_serverconf_reject_p2pdataconf", plain<zan_call_serverconf_reject_p2pdataconf, U<"callid">>},
    {169, "zan_call_serverconf_access_reserved_conf_directly",
     plain<zan_call_serverconf_access_reserved_conf_directly, U<"callid">, S<"accesscode">>},
    {170, "zan_call_serverconf_set_confsubject", plain<zan_call_serverconf_set_confsubject, ConfId, S<"confsubject">>},
    {171, "zan_call_get_all_conf_list", plain<zan_call_get_all_conf_list>},
    {172, "zan_call_get_conf_list_for_account",
     plain<zan_call_get_conf_list_for_account, U<"accountid">, U<"confsubject">, U<"curpage">>},
    {189, "zan_call_serverconf_set_linked", plain<zan_call_serverconf_set_linked, U<"callid">, U<"islink">>},
    {190, "zan_call_serverconf_send_DTMF", plain<zan_call_serverconf_send_DTMF, ConfId, U<"keyevt">>},
    {191, "zan_call_serverconf_add_p2p_to_dataconf",
     plain<zan_call_serverconf_add_p2p_to_dataconf, ConfId, S<"p2p_number">>},
    {192,
     "zan_call_create_linkage_conf",
     {create_with_paired_phone, names<ConfId, U<"attendcount">, S<"attendnumber">, U<"pernumsize">>}},
    {203, "zan_call_serverconf_merger", plain<zan_call_serverconf_merger, ConfId, S<"security_conf_num">>},
    {204, "zan_call_serverconf_split", plain<zan_call_serverconf_split, ConfId, S<"security_conf_num">>},
    {255, "zan_call_serverconf_get_securitynum", {get_pass_code, names<ConfId, S<"security_num">, U<"numsize">>}},
    {318, "zan_call_request_ims_confinfo", plain<zan_call_request_ims_confinfo, U<"callid">>},
    {326, "zan_call_leave_all_server_conf", plain<zan_call_leave_all_server_conf>},
    {327, "zan_call_end_all_server_conf", plain<zan_call_end_all_server_conf>},
    {332, "zan_call_serverconf_transferto_conf_ex",
     plain<zan_call_serverconf_transferto_conf_ex, U<"conf_call_id">, U<"call_id">>},

    {173,
     "zan_call_localconf_get_conferstate",
     {get_local_state, names<U<"call_s_confer_local_info">, U<"call_a_conferee_info">>}},
    {174, "zan_call_localconf_mute_self", plain<zan_call_localconf_mute_self, U<"callid">>},
    {175, "zan_call_localconf_unmute_self", plain<zan_call_localconf_unmute_self, U<"callid">>},
    {176, "zan_call_localconf_hold", plain<zan_call_localconf_hold>},
    {177, "zan_call_localconf_unhold", plain<zan_call_localconf_unhold>},
    {225, "zan_call_localconf_create", plain<zan_call_localconf_create, U<"call_id">>},
    {226, "zan_call_localconf_join", plain<zan_call_localconf_join, U<"call_id">>},
    {227, "zan_call_localconf_drop_conferee", plain<zan_call_localconf_drop_conferee, U<"call_id">>},
    {228, "zan_call_localconf_mute_conferee", plain<zan_call_localconf_mute_conferee, U<"call_id">>},
    {229, "zan_call_localconf_unmute_conferee", plain<zan_call_localconf_unmute_conferee, U<"call_id">>},
    {230, "zan_call_localconf_end", plain<zan_call_localconf_end>},
};

}  // namespace

constinit const std::span<const JsonCmdEntry> conference_commands = rows;

}  // namespace zan
