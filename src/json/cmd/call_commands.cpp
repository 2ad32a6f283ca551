// Commands that place, answer, steer and end calls.

#include "json/cmd/command_rows.h"
#include "zan_call/accounts.h"
#include "zan_call/calls.h"
#include "zan_call/media.h"
#include "zan_call/video.h"

namespace zan {

void register_account(const Command& command);

namespace {

Json::Value call_id(uint32_t id) {
    Json::Value param;
    param["call_id"] = id;
    return param;
}

template <auto start>
void start_call(const Command& command) {
    const uint32_t type = U<"call_type">::read(command.param());
    const char* callee = S<"callee_num">::read(command.param());
    uint32_t id = 0;
    const uint32_t result = start(&id, type, callee);
    command.reply_data(result, call_id(id));
}

constexpr auto& members_of_start_call = names<U<"call_type">, S<"callee_num">>;

constexpr Member first_call_params[] = {
    MEMBER("tel_num1", call_s_call_params, telnum1),    MEMBER("tel_num2", call_s_call_params, telnum2),
    MEMBER("line_id", call_s_call_params, lineid),      MEMBER("call_type", call_s_call_params, calltype),
    MEMBER("call_type", call_s_call_params, accountid), MEMBER("reserved", call_s_call_params, reserved),
};

void start_call_ex(const Command& command) {
    call_s_call_params call{};
    read_members(command.param(), first_call_params, &call);
    const uint32_t result = zan_call_start_call_ex(&call);
    command.reply_data(result, call_id(call.callid));
}

constexpr Member call_params[] = {
    MEMBER("lineid", call_s_call_params, lineid),       MEMBER("calltype", call_s_call_params, calltype),
    MEMBER("accountid", call_s_call_params, accountid), MEMBER("reserved", call_s_call_params, reserved),
    MEMBER("callid", call_s_call_params, callid),       MEMBER("telnum1", call_s_call_params, telnum1),
    MEMBER("telnum2", call_s_call_params, telnum2),     MEMBER("reserved", call_s_call_params, last_word),
};

// Which call id a protocol gets, and whether there is room for its video.
void create_call(const Command& command) {
    const uint32_t protocol = U<"protocol">::read(command.param());
    uint32_t type = U<"call_type">::read(command.param()), id = 0;
    const uint32_t result = zan_call_create_callid_with_protocol(protocol, &type, &id);
    Json::Value param;
    param["callid"] = id;
    param["calltype"] = static_cast<int32_t>(type);
    command.reply_data(result, std::move(param));
}

constexpr auto& answer_of_create_call = answers<Out<"callid">, Out<"calltype", uint32_t, int32_t>>;

// A number is no record: what the capability needs has no form as a text.
uint32_t set_capability(uint32_t call_id, uint32_t protocol, uint32_t capability, uint32_t) {
    return zan_call_set_call_capability(call_id, protocol, capability, nullptr);
}

constexpr JsonCmdEntry rows[] = {
    {2, "zan_call_register", {register_account, names<S<"number">, S<"name">, S<"pwd">, TextIfAny<"drav_text">>}},
    {3, "zan_call_deregister", plain<zan_call_deregister, S<"number">>},
    {4, "zan_call_start_call", {start_call<zan_call_start_call>, members_of_start_call, answers<Out<"call_id">>}},
    {5, "zan_call_accept_call", swapped<zan_call_accept_call, B<"is_video">, U<"call_id">>},
    {6, "zan_call_end_call", plain<zan_call_end_call, U<"call_id">>},
    {7, "zan_call_send_DTMF", swapped<zan_call_send_DTMF, U<"dtmf_tone">, U<"call_id">>},
    {14,
     "zan_call_start_anonymous_call",
     {start_call<zan_call_start_anonymous_call>, members_of_start_call, answers<Out<"call_id">>}},
    {15, "zan_call_start_call_ex", {start_call_ex, keys<first_call_params>, answers<Out<"call_id">>}},
    {16, "zan_call_alerting_call", plain<zan_call_alerting_call, U<"call_id">>},
    {18, "zan_call_hold_call", plain<zan_call_hold_call, U<"call_id">>},
    {19, "zan_call_unhold_call", plain<zan_call_unhold_call, U<"call_id">>},
    {20, "zan_call_divert_call", swapped<zan_call_divert_call, S<"divert_number">, U<"call_id">>},
    {21, "zan_call_blind_transfer", swapped<zan_call_blind_transfer, S<"transto_number">, U<"call_id">>},
    {22, "zan_call_consult_transfer", swapped<zan_call_consult_transfer, U<"transto_callid">, U<"call_id">>},
    {52, "zan_call_ctd_get_list", plain<zan_call_ctd_get_list>},
    {119, "zan_call_start_call_bycallid",
     plain<zan_call_start_call_bycallid, U<"account_id">, U<"call_type">, S<"callee_number">>},
    {120, "zan_call_start_call_bycallid_ex",
     plain<zan_call_start_call_bycallid_ex, R<"call_s_call_params", call_s_call_params, call_params>>},
    {123, "zan_call_emergency_call", plain<zan_call_emergency_call, U<"callid">, S<"callee_number">>},
    {130, "zan_call_reinvite", plain<zan_call_reinvite, U<"callid">>},
    {131, "zan_call_accept_call_with_lineid",
     plain<zan_call_accept_call_with_lineid, U<"callid">, U<"lineid">, B<"is_video">>},
    {132, "zan_call_end_call_with_cause", plain<zan_call_end_call_with_cause, U<"callid">, U<"cause">>},
    {133, "zan_call_ctd_destroy_call", plain<zan_call_ctd_destroy_call, U<"callid">>},
    {134, "zan_call_end_allcall", plain<zan_call_end_allcall>},
    {135, "zan_call_reply_del_video", plain<zan_call_reply_del_video, U<"callid">, B<"is_accept">>},
    {137, "zan_call_play_signaltone", plain<zan_call_play_signaltone, U<"callid">, U<"tone">>},
    {138, "zan_call_stop_signaltone", plain<zan_call_stop_signaltone, U<"callid">>},
    {139, "zan_call_pnotification_holdcall", plain<zan_call_pnotification_holdcall, U<"callid">>},
    {140, "zan_call_pnotification_unholdcall", plain<zan_call_pnotification_unholdcall, U<"callid">>},
    {141, "zan_call_server_recordcall_on", plain<zan_call_server_recordcall_on, U<"callid">>},
    {142, "zan_call_server_recordcall_off", plain<zan_call_server_recordcall_off, U<"callid">>},
    {143, "zan_call_callback", plain<zan_call_callback, U<"account_id">, S<"callee_number">>},
    {144, "zan_call_cancel_callback", plain<zan_call_cancel_callback, U<"account_id">, S<"callee_number">>},
    {145, "zan_call_get_callpark", plain<zan_call_get_callpark, U<"callid">, U<"call_type">, S<"pszparknum">>},
    {148, "zan_call_SCA_in_bridgeconf", plain<zan_call_SCA_in_bridgeconf, U<"callid">>},
    {155, "zan_call_set_SCA_private", plain<zan_call_set_SCA_private, U<"accountid">, U<"calltype">>},
    {178, "zan_call_group_pickup", plain<zan_call_group_pickup, U<"callid">, U<"call_type">>},
    {180, "zan_call_intercom_call", plain<zan_call_intercom_call, U<"callid">, S<"callee_number">>},
    {218, "zan_call_mobile_extend_call", plain<zan_call_mobile_extend_call, U<"callid">, S<"pszMPNum">>},
    {219, "zan_call_answer_intercom_call", plain<zan_call_answer_intercom_call, U<"callid">>},
    {220, "zan_call_direct_callpark", plain<zan_call_direct_callpark, U<"callid">, S<"direct_num">>},
    {221, "zan_call_callpark", plain<zan_call_callpark, U<"callid">>},
    {222, "zan_call_private_hold_call", plain<zan_call_private_hold_call, U<"callid">>},
    {223, "zan_call_abbrdial_Call", plain<zan_call_abbrdial_Call, U<"callid">, U<"call_type">, S<"callee_number">>},
    {224, "zan_call_point_pickup", plain<zan_call_point_pickup, U<"callid">, U<"call_type">, S<"callee_number">>},
    {231, "zan_call_SCA_insert", plain<zan_call_SCA_insert, U<"call_id">>},
    {232, "zan_call_SCA_retrieve", plain<zan_call_SCA_retrieve, U<"call_id">>},
    {233, "zan_call_SCA_sub_state", plain<zan_call_SCA_sub_state, U<"account_id">>},
    {234, "zan_call_SCA_offhook", plain<zan_call_SCA_offhook, U<"account_id">, U<"sca_line_id">>},
    {256, "zan_call_onekey_transferto_VM",
     plain<zan_call_onekey_transferto_VM, U<"callid">, S<"divert_number">, U<"is_callpicked">>},
    {299, "zan_call_enable_cabac_encode",
     plain<zan_call_enable_cabac_encode, U<"callid">, U<"is_enable">, U<"media_type">>, not_served},
    {312,
     "zan_call_create_callid_with_protocol",
     {create_call, names<U<"protocol">, U<"call_type">>, answer_of_create_call}},
    {313, "zan_call_start_call_advance", plain<zan_call_start_call_advance, U<"call_id">, S<"callee_number">>},
    {314, "zan_call_set_call_capability", plain<set_capability, U<"callid">, U<"protocol">, U<"cap_id">, U<"val">>},
    {317, "zan_call_mic_mute_indicate", plain<zan_call_mic_mute_indicate, U<"callid">, U<"is_muted">>},
    {320, "zan_call_set_end_call_reason", plain<zan_call_set_end_call_reason, U<"callid">, U<"reason">, U<"val">>},
};

}  // namespace

constinit const std::span<const JsonCmdEntry> call_commands = rows;

}  // namespace zan
