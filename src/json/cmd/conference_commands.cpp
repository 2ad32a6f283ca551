// Commands for conferences, on a server and on this machine.

#include <string>
#include <vector>

#include "json/base/local_conference_members.h"
#include "json/cmd/command_rows.h"
#include "zan_call/conferences.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

using Conference = U<"conference_id">;
using ConfId = U<"confid">;

// ---- Coming in: the functions take what they answer first, the texts name it last

uint32_t create(const char* group_uri, uint32_t* conference, uint32_t* call) {
    // The row gives the text and then two addresses, which this puts in the function's order. Both
    // pointers have the same type, so exchanging them would compile and answer each id under the
    // other's key.
    return zan_call_serverconf_create(conference, call, group_uri);
}

// The new conference is answered as "conf_id". Its number starts at 0 and is sent whatever the
// result, so a failed call that leaves it alone answers 0.
uint32_t create_from_call(const char* group_uri, uint32_t call, uint32_t* conference) {
    return zan_call_serverconf_transferto_conf_non_refer(call, conference, group_uri);
}

// Two numbers go out and one comes in: peer_call is the client's "p2p_call_id", while call points
// to the number answered as "call_id".
uint32_t add_data_to_call(uint32_t peer_call, const char* group_uri, uint32_t* conference, uint32_t* call) {
    return zan_call_serverconf_p2p_transferto_dataconf(conference, call, peer_call, group_uri);
}

uint32_t enter(const char* access_code, uint32_t* call) {
    return zan_call_serverconf_access_reservedconf(call, access_code);
}

// The keys differ from the fields: "access_code" fills access_number and "conf_paswd" fills
// confpwd. Renaming a field is a change here alone, but renaming a key changes what clients must
// send.
constexpr Member entrance_members[] = {
    MEMBER("confid", CALL_S_CONF_PARAM, confid),
    MEMBER("access_code", CALL_S_CONF_PARAM, access_number),
    MEMBER("conf_paswd", CALL_S_CONF_PARAM, confpwd),
};

// The order is turned round completely. The entrance record belongs to the caller's argument
// tuple, so its address is good only until this call returns.
uint32_t enter_with_password(const CALL_S_CONF_PARAM* entrance, uint32_t call_type, uint32_t* call) {
    return zan_call_serverconf_access_reservedconf_ex(call, call_type, entrance);
}

// ---- Lists of numbers, each in a field of the size that the client names

constexpr uint32_t longest_number = 256;
// The limit in bytes for a whole list, not for its entries. At 256 bytes a number it allows 239
// entries, since 61380 / 256 is 239.8; at 32 bytes it allows 1918.
constexpr size_t longest_list = 61380;

// The size is tested for zero before it divides. Dividing the limit, rather than multiplying count
// by size, avoids a wrap in 32 bits: 16777216 numbers of 256 bytes would multiply to 0 and pass,
// but here they are compared with 239 and refused.
bool is_list(uint32_t count, uint32_t size) {
    return count && size && size <= longest_number && count <= longest_list / size;
}

// Describes an element of "array" for the row of 61. There is no record behind it, hence the
// offset 0; add_members reads the texts itself.
constexpr Member number_members[] = {{"number", As::text, 0, longest_number}};

// Turns an array of objects into one block of fields of equal width, which the plain readers can't
// do. With a count of 2 and a size of 32 the block has 64 bytes and the second number starts at
// byte 32.
void add_members(const Command& command) {
    const Json::Value& param = command.param();
    const uint32_t conference = Conference::read(param), count = U<"count">::read(param);
    const uint32_t size = U<"buffer_length">::read(param);
    const Json::Value& members = member_of(param, "array");
    // Both tests come before the block is made. The array may hold fewer numbers than the count
    // but not more, as each element is written at its index times the size and a surplus one would
    // land past the end.
    if (!is_list(count, size) || members.size() > count) return command.reply(CALL_E_ERR_PARAM_ERROR);
    // The vector starts filled with zeros, so a field for which the client gave no number is an
    // empty text.
    std::vector<char> numbers(size_t{count} * size);
    for (Json::ArrayIndex i = 0; i < members.size(); ++i)
        put_text(&numbers[size_t{i} * size], size, S<"number">::read(members[i]));
    // The client's count is passed, not the length of the array: a count of 3 with two numbers
    // hands over a third, empty field.
    command.reply(zan_call_serverconf_add_attendee(conference, count, numbers.data(), size));
}

// Here the client has padded the numbers itself.
void create_with_paired_phone(const Command& command) {
    const Json::Value& param = command.param();
    const uint32_t conference = ConfId::read(param), count = U<"attendcount">::read(param);
    // Read for its check alone. This throws unless the member is a text, whereas asString below
    // would turn a number or a null into one.
    S<"attendnumber">::read(param);
    // Copied as a std::string to keep its full length. The padding may contain zero bytes, and a C
    // string would end at the first of them, losing the later numbers.
    std::string numbers = member_of(param, "attendnumber").asString();
    const uint32_t size = U<"pernumsize">::read(param);
    if (!is_list(count, size)) return command.reply(CALL_E_ERR_PARAM_ERROR);
    // Makes the block exactly as long as the function is told. For 2 numbers of 32 bytes, a text
    // of 40 gets 24 zero bytes and a text of 70 loses its last 6.
    numbers.resize(size_t{count} * size);
    command.reply(zan_call_create_linkage_conf(conference, count, numbers.data(), size));
}

// The member "security_num" goes both ways: the client's text is put into a buffer, the function
// gets that buffer, and its content is answered under the same key.
void get_pass_code(const Command& command) {
    const Json::Value& param = command.param();
    const uint32_t conference = ConfId::read(param);
    const char* before = S<"security_num">::read(param);
    constexpr uint32_t longest_code = 1024;
    // The client picks the size, but no more than 1024 bytes are set aside. A "numsize" of 0 gives
    // an empty vector, which the next steps treat apart.
    std::vector<char> code(std::min(U<"numsize">::read(param), longest_code));
    // One byte is held back so that the copied text ends in a zero: with a size of 8, "12345678"
    // becomes "1234567". Without the test for empty, size() - 1 would wrap round to a huge number.
    if (!code.empty()) std::string_view(before).copy(code.data(), code.size() - 1);
    const uint32_t result =
        zan_call_serverconf_get_securitynum(conference, code.data(), static_cast<uint32_t>(code.size()));
    Json::Value reply;
    // An empty vector may have a null data pointer, so that case answers an empty text without
    // reading it.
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
constexpr Member asked_conferee_members[] = {
    MEMBER("callid", call_a_conferee_info, callid),
    MEMBER("ismuted", call_a_conferee_info, is_mute),
    MEMBER("talkstate", call_a_conferee_info, talk_state),
};
using LocalConference = R<"call_s_confer_local_info", call_s_confer_local_info, local_members>;
using Conferee = R<"call_a_conferee_info", call_a_conferee_info, asked_conferee_members>;

// The record is filled from the request, passed by its address and then written to the reply, so
// whatever the function changes in it reaches the client. The reply is sent whatever the result.
void get_local_state(const Command& command) {
    auto conference = LocalConference::read(command.param());
    // The conferee is dropped after reading: nothing of it reaches the function or the answer.
    // Reading it lets a member of the wrong type throw before the call is made.
    Conferee::read(command.param());
    const uint32_t result = zan_call_localconf_get_conferstate(&conference.value);
    Json::Value state;
    write_local_conference(state, conference.value);
    command.reply(result, std::move(state));
}

// Keys differ from row to row and must stay so: a new conference is "conference_id" in 60 but
// "conf_id" in 72 and 74, and a call is "call_id" in 75 but "callID" in 109. Rows in braces have
// handlers of their own, so their lists of names are kept in step with the handler by hand. An
// InOut number starts from the client's value, and is answered even if the function leaves it
// alone.
constexpr JsonCmdEntry rows[] = {
    {60, "zan_call_serverconf_create", telling<create, S<"group_uri">, Out<"conference_id">, Out<"call_id">>},
    {61,
     "zan_call_serverconf_add_attendee",
     {add_members, names<Conference, U<"count">, U<"buffer_length">, List<"array", number_members>>}},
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
    {72, "zan_call_serverconf_transferto_conf_non_refer",
     telling<create_from_call, S<"group_uri">, U<"call_id">, Out<"conf_id">>},
    {73, "zan_call_serverconf_transferto_dataconf", plain<zan_call_serverconf_transferto_dataconf, Conference>},
    {74, "zan_call_serverconf_p2p_transferto_dataconf",
     telling<add_data_to_call, U<"p2p_call_id">, S<"group_uri">, Out<"conf_id">, Out<"call_id">>},
    {75, "zan_call_serverconf_access_reservedconf", telling<enter, S<"access_code">, Out<"call_id">>},
    {109, "zan_call_serverconf_access_reservedconf_ex",
     telling<enter_with_password, R<"pstconfparam", CALL_S_CONF_PARAM, entrance_members>, U<"call_type">,
             Out<"callID">>},
    {162, "zan_call_serverconf_create_confid",
     telling<zan_call_serverconf_create_confid, InOut<"confid">, InOut<"callid">>},
    {163, "zan_call_serverconf_set_type", plain<zan_call_serverconf_set_type, U<"callid">, U<"type">>},
    {164, "zan_call_serverconf_create_by_confid",
     plain<zan_call_serverconf_create_by_confid, U<"callid">, S<"groupuri">>},
    {165, "zan_call_serverconf_create_confid_ex",
     telling<zan_call_serverconf_create_confid_ex, U<"accountid">, U<"incallid">, InOut<"confid">, InOut<"outcallid">>},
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
    {255,
     "zan_call_serverconf_get_securitynum",
     {get_pass_code, names<ConfId, S<"security_num">, U<"numsize">>, answers<OutText<"security_num">>}},
    {318, "zan_call_request_ims_confinfo", plain<zan_call_request_ims_confinfo, U<"callid">>},
    {326, "zan_call_leave_all_server_conf", plain<zan_call_leave_all_server_conf>},
    {327, "zan_call_end_all_server_conf", plain<zan_call_end_all_server_conf>},
    {332, "zan_call_serverconf_transferto_conf_ex",
     plain<zan_call_serverconf_transferto_conf_ex, U<"conf_call_id">, U<"call_id">>},

    {173,
     "zan_call_localconf_get_conferstate",
     {get_local_state, names<LocalConference, Conferee>, local_conference_added}},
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

// The one name that leaves this file. The table itself is in the unnamed namespace, so other files
// can call theirs rows too.
constinit const std::span<const JsonCmdEntry> conference_commands = rows;

}  // namespace zan
