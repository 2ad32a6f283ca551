// Commands about other people's state, and about the keys that show it.

#include <cstring>

#include "json/cmd/command_rows.h"
#include "zan_call/accounts.h"
#include "zan_call/errors.h"

namespace zan {

namespace {

constexpr Member contact_members[] = {
    MEMBER("sipaccountid", call_s_contact_status, account_id),
    MEMBER("no", call_s_contact_status, number),
    SIGNED_MEMBER("contactstatus", call_s_contact_status, status),
};

// The contacts stand in a list within an object; a count beyond the list is the client's mistake.
void get_contact_status(const Command& command) {
    const uint32_t count = U<"number">::read(command.param());
    const Json::Value& list = member_of(command.param(), "call_s_contact_status.status");
    if (count > list.size()) return command.reply(CALL_E_ERR_PARAM_ERROR);
    std::vector<call_s_contact_status> contacts(count);
    for (uint32_t i = 0; i < count; ++i) read_members(list[i], contact_members, &contacts[i]);
    const uint32_t result = zan_call_get_contact_status(count, contacts.data());
    Json::Value param;
    param["number"] = count;
    param["array"] = Json::Value();
    for (const call_s_contact_status& contact : contacts)
        write_members(param["array"].append(Json::Value()), contact_members, &contact);
    command.reply_data(result, std::move(param));
}

// The numbers of the keys travel as the bytes of a text, with its closing NUL.
uint32_t tell_changed_keys(uint32_t board, const char* keys, uint32_t count) {
    const size_t size = std::strlen(keys) + 1;
    std::vector<uint32_t> numbers(size / sizeof(uint32_t));
    if (count > numbers.size()) return CALL_E_ERR_PARAM_ERROR;
    if (!numbers.empty()) std::memcpy(numbers.data(), keys, numbers.size() * sizeof(uint32_t));
    return zan_call_progkey_modify_ind(board, numbers.data(), static_cast<int32_t>(count));
}

using Account = U<"account_id">;

constexpr JsonCmdEntry rows[] = {
    {115, "zan_call_contact_removed_indicate", plain<zan_call_contact_removed_indicate, Account, S<"contact_number">>},
    {149, "zan_call_progkey_modify_ind", plain<tell_changed_keys, U<"broad_id">, S<"keys">, U<"number">>, not_served},
    {150,
     "zan_call_get_contact_status",
     {get_contact_status, names<U<"number">, List<"call_s_contact_status.status", contact_members>>,
      answers<Out<"number">, List<"array", contact_members>>}},
    {151, "zan_call_subscribe_contact",
     plain<zan_call_subscribe_contact, Account, U<"contact_type">, S<"contact_num">>},
    {152, "zan_call_unsubscribe_contact", plain<zan_call_unsubscribe_contact, Account, S<"contact_num">>},
    {153, "zan_call_subscriber_RLS", plain<zan_call_subscriber_RLS, Account>},
    {154, "zan_call_unsubscriber_RLS", plain<zan_call_unsubscriber_RLS, Account>},
};

}  // namespace

constinit const std::span<const JsonCmdEntry> contact_commands = rows;

}  // namespace zan
